#include "servertest.h"

#include <QFile>

#include <csignal>

namespace velmo::test {
namespace {

TEST(DisplayMode, AChangeReachesDisplayPlanesAndTelevision)
{
    const Server server;
    ASSERT_TRUE(setResolution("1080p"));
    EXPECT_EQ(board("mode"), "1080p");
    EXPECT_EQ(board("compositor.framebuffer"), "[1920,1080]");
    EXPECT_EQ(board("planes.0.position"), "[0,0,1920,1080]");
    EXPECT_EQ(board("planes.1.position"), "[0,0,1920,1080]");
    EXPECT_EQ(board("planes.0.zorder") + board("planes.1.zorder"), "10");
    EXPECT_EQ(board("planes.1.colorBlend") + board("planes.1.alphaBlend"), "[3,5,7,6][9,2,5,10]");

    const std::pair<QByteArray, QString> infoFrames[] = {{"lr", "{structure:8,videoFormat:2}"},
                                                         {"ou", "{structure:6,videoFormat:2}"},
                                                         {"2d", "{structure:6,videoFormat:0}"}};
    for (const auto &[mode, infoFrame] : infoFrames) {
        ASSERT_TRUE(set3d(mode));
        EXPECT_EQ(board("mode") + ' ' + board("3d"), "1080p " + mode);
        EXPECT_EQ(board("hdmi.infoFrame"), infoFrame);
        EXPECT_EQ(board("compositor.enabled"), "true");
        EXPECT_EQ(board("hdmi.avMute"), "false");
    }
}

TEST(DisplayMode, ClientIsSignalledForAChangeOnly)
{
    const Server server;
    ASSERT_TRUE(QFile::link("/usr/bin/sleep", "/tmp/client"));
    Program client({"/tmp/client", "100"});
    ASSERT_TRUE(setResolution("720p"));
    ASSERT_TRUE(set3d("2d"));
    EXPECT_EQ(client.waitForExit(100ms), -1);
    ASSERT_TRUE(set3d("lr"));
    EXPECT_EQ(client.waitForExit(), 128 + SIGHUP);
}

TEST(DisplayMode, FallsBackToWhatTheTelevisionShows)
{
    Server server({}, {"BOARD_SETUP=hdmi modes 720p,480p"});
    EXPECT_TRUE(setResolution("1080p"));
    ASSERT_TRUE(server.waitForOutput("Sending response"));
    EXPECT_EQ(server.output().count("Set resolution complete."), 1);
    EXPECT_TRUE(
        printedInOrder(server, {"1080p is not supported", "selected resolution 720p", "Nothing to do"}));

    tv::command("hdmi modes 480p,1080p");
    EXPECT_TRUE(tv::waitForState("mode", "1080p"));

    tv::command("hdmi modes 1080i");
    EXPECT_FALSE(setResolution("480p"));
    EXPECT_EQ(board("mode"), "1080p");

    tv::command("hdmi off");
    EXPECT_TRUE(setResolution("480p"));
    EXPECT_EQ(board("mode"), "480p");
}

TEST(DisplayMode, WhatOneTelevisionLacksComesBackWithTheNextButNo3D)
{
    Server server({}, {"BOARD_SETUP=hdmi 3d lr"});
    ASSERT_TRUE(setResolution("1080p"));
    ASSERT_TRUE(set3d("lr"));
    tv::command("hdmi 3d none");
    EXPECT_TRUE(tv::waitForState("3d", "2d"));
    ASSERT_TRUE(set3d("lr"));
    tv::command("hdmi off");
    ASSERT_TRUE(server.waitForOutput("connected no"));
    for (const char *change : {"3d ou", "modes 720p", "on"})
        tv::command(QString("hdmi ") + change);
    EXPECT_TRUE(tv::waitForState("mode", "720p"));
    EXPECT_TRUE(tv::waitForState("3d", "2d"));
    tv::command("hdmi modes 480p,720p,1080p");
    EXPECT_TRUE(tv::waitForState("mode", "1080p"));
}

TEST(DisplayMode, ARefusedFormatLeavesTheOldOneOrElse720p)
{
    const Server server({"-res", "2"});
    tv::command("display refuse 1080p");
    EXPECT_FALSE(setResolution("1080p"));
    EXPECT_EQ(board("mode"), "480p");
    EXPECT_EQ(board("compositor.enabled"), "true");

    tv::command("display refuse 1080p,480p");
    EXPECT_FALSE(setResolution("1080p"));
    EXPECT_EQ(board("mode") + board("planes.0.position"), "720p[0,0,1280,720]");
    EXPECT_EQ(askServer("get_current_resolution"), R"({"success":true,"resolution":0})");

    tv::command("display refuse none");
    EXPECT_TRUE(setResolution("480p"));
    EXPECT_EQ(board("mode"), "480p");
}

TEST(Hotplug, NeverUndoesAModeThatWasJustSet)
{
    const Server server;
    for (int round = 0; round < 6; ++round) {
        const QByteArray mode = round % 2 ? "480p" : "1080p";
        Program plugging({"sh", "-c", "for i in 1 2 3; do tvctl hdmi off; tvctl hdmi on; done"});
        ASSERT_TRUE(setResolution(mode));
        ASSERT_EQ(plugging.waitForExit(), 0);
        ASSERT_TRUE(set3d("2d"));
        EXPECT_EQ(board("mode"), mode);
    }
}

TEST(Hotplug, AnUnreadableTelevisionGetsARedScreenUntilItCanBeRead)
{
    Server server;
    tv::command("hdmi unreadable");
    ASSERT_TRUE(server.waitForOutput("HDMI Output Disabled"));
    EXPECT_TRUE(tv::waitForPixel(10, 10, Qt::red));
    EXPECT_EQ(board("planes.0.visible"), "false");
    EXPECT_EQ(board("sound.muted"), "true");

    tv::command("hdmi on");
    ASSERT_TRUE(server.waitForOutput("HDMI Output Enabled"));
    EXPECT_TRUE(tv::waitForPixel(10, 10, Qt::black));
    EXPECT_EQ(board("planes.0.visible"), "true");
    EXPECT_EQ(board("sound.muted"), "false");

    tv::command("hdmi unreadable");
    ASSERT_TRUE(tv::waitForState("sound.muted", true));
    tv::command("hdmi dvi");
    ASSERT_TRUE(tv::waitForState("hdmi.attached", false));
    tv::command("hdmi on");
    EXPECT_TRUE(tv::waitForState("hdmi.attached", true));
}

TEST(Hotplug, ANewTelevisionIsDescribedOnce)
{
    Server server({}, {"BOARD_SETUP=hdmi audio ac3;hdmi 3d lr"});
    EXPECT_TRUE(printedInOrder(
        server, {"connected yes, rxPowered yes", "Device Type: HDMI", "DEBUG:     720p FramePacking: 0\n",
                 "DEBUG:          SbSHalf: 1\n", "DEBUG:           TopBottom: 0\n", "### HDMI EDID:",
                 "Dolby Digital: Supported", "Dolby Digital Plus: Unsupported", "Taking a detour."}));
    EXPECT_EQ(server.output().count("### HDMI Status:"), 1);
}

TEST(PowerSave, SwitchesThePictureOffAndDimsTheLed)
{
    const Server server;
    for (const QByteArray enabled : {"true", "true", "false", "false"}) {
        EXPECT_TRUE(tellServer("set_powersave", R"("enabled":)" + enabled));
        EXPECT_EQ(board("hdmi.attached") + ' ' + board("led.level"),
                  enabled == "true" ? "false 25" : "true 100");
    }
}

} // namespace
} // namespace velmo::test
