// The network's screens, with the box's own network manager.

#include "viewer.h"

#include <phone/phone.h>

namespace velmo::test {
namespace {

const QString wifiPage = "settings/WifiPage";

// A failed assertion leaves only this function, not the test that called it; the test is still
// marked as failed, with the command's output.
void steer(const QStringList &words)
{
    const Outcome outcome = run(QStringList("tvctl") + words);
    ASSERT_EQ(outcome.status, 0) << qPrintable(outcome.output);
}

/// Until the box has come online that many times.
bool comesOnline(Viewer &viewer, int times)
{
    // Counts over the whole output of the running client, so the numbers in a test add up: 1 after
    // the start, 2 after the first return. The comparison is exact, so a client that has already
    // come online more often than expected fails too. A restarted client begins again at 1.
    return waitUntil([&] { return viewer.client().output().count("network state - NetworkUp") == times; });
}

TEST(Network, AFreshBoxWithACableIsOnlineWithoutAQuestionAndFindsBack)
{
    Program maker({"maker"});
    Viewer viewer({}, Viewer::OfTheBox);
    ASSERT_TRUE(comesOnline(viewer, 1));
    ASSERT_TRUE(viewer.walks({{"Select [720p] Select [Antenna] [Set up later] Select", "home/HomePage"}}));

    steer({"cable", "off"});
    // The loss has to be noticed before the cable returns. Otherwise the two changes could merge
    // into none, and the second NetworkUp would never be logged.
    ASSERT_TRUE(viewer.client().waitForOutput("network state - NetworkDown"));
    steer({"cable", "on"});
    EXPECT_TRUE(comesOnline(viewer, 2));
}

TEST(Network, WithoutACableTheSetUpLeadsToWifiThroughAWrongPassword)
{
    // Comes before the viewer starts, so that the client finds no connection from its first look
    // and the set-up has to ask.
    steer({"cable", "off"});
    steer({"wifi", "add", "Café Olé", "open sesame"});
    Program maker({"maker"});
    Viewer viewer({}, Viewer::OfTheBox);
    Phone phone;
    ASSERT_TRUE(viewer.client().waitForOutput("apply network settings"));
    ASSERT_TRUE(viewer.walks({{"Select [720p] Select [Network cable] Select", "Dialog"},
                              {"Back [Wi-Fi] Select", wifiPage},
                              {"[Café Olé] Select", "Keyboard"}}));
    // The phone fills the field that the on-screen keyboard has open, which spares a walk over its
    // keys. PlayPause then confirms the text.
    phone.call("setText", R"(["open barley"])");
    ASSERT_TRUE(viewer.walks({{"PlayPause", "Dialog"}, {"[Try again] Select", "Keyboard"}}));
    phone.call("setText", R"(["open sesame"])");
    ASSERT_TRUE(viewer.walks({{"PlayPause [Antenna]", "setup/SetupPage"}}));
    // Exactly one: the attempt with the wrong password must not have been reported as online.
    ASSERT_TRUE(comesOnline(viewer, 1));

    steer({"wifi", "off", "Café Olé"});
    ASSERT_TRUE(viewer.client().waitForOutput("network state - NetworkDown"));
    steer({"wifi", "on", "Café Olé"});
    EXPECT_TRUE(comesOnline(viewer, 2));

    // The right password has been in use by now, so a client that logs it would have done so. It
    // is looked for again after the restart, because the new client has an output of its own and
    // reads the password from where it was saved.
    EXPECT_FALSE(viewer.client().output().contains("sesame"));
    viewer.restartClient();
    EXPECT_TRUE(comesOnline(viewer, 1));
    EXPECT_FALSE(viewer.client().output().contains("sesame"));
    // Lists the files that hold the password and that the group or others may read: /044 matches
    // if either of these read bits is set. A file that its owner alone can read may hold it, and
    // an empty list is the pass.
    const QString readable = run({"find", "/.velmo", "/data", "/tmp", "/var", "-type", "f", "-perm", "/044",
                                  "-exec", "grep", "-l", "sesame", "{}", "+"})
                                 .output;
    EXPECT_EQ(readable, "");
}

TEST(Network, WhoLeavesAFailingAttemptGetsTheCableBackWithItsAddresses)
{
    steer({"wifi", "add", "Café Olé", "open sesame"});
    const QString address = "198.51.100.10";
    // A fixed address instead of an automatic one, so that the test can tell whether the old
    // values came back or were merely replaced by working ones.
    Viewer::skipSetup(R"("networkConfig": {"iface": 1, "ipAddrType": 1, "ipAddr": "198.51.100.10",
        "mask": "255.255.255.0", "gateway": "198.51.100.1", "dns": "198.51.100.1"})");
    Program maker({"maker"});
    Viewer viewer({}, Viewer::OfTheBox);
    Phone phone;
    ASSERT_TRUE(comesOnline(viewer, 1));
    // In use, the cable needs nothing.
    ASSERT_TRUE(
        viewer.walks({{"[Settings] Select [Network] Right [Network cable] Select [Wi-Fi] Select", wifiPage},
                      {"[Café Olé] Select", "Keyboard"}}));
    phone.call("setText", R"(["open barley"])");
    // Home leaves while the attempt with the wrong password is still running, so nobody is there
    // to answer a question about its failure.
    ASSERT_TRUE(viewer.walks({{"PlayPause", "settings/ConnectingDialog"}, {"Home", "home/HomePage"}}));
    EXPECT_TRUE(comesOnline(viewer, 2));
    // Being online again is not enough: the saved choice must be the cable with its own address
    // too, or the next start would go elsewhere.
    EXPECT_TRUE(waitForSetting("settings2.json", "networkConfig.iface", 1));
    EXPECT_TRUE(waitForSetting("settings2.json", "networkConfig.ipAddr", address));
}

TEST(Network, WhoSwitchesOffDuringAnAttemptStartsWithTheConnectionThatWorked)
{
    steer({"wifi", "add", "Café Olé", "open sesame"});
    Viewer::skipSetup();
    Program maker({"maker"});
    Viewer viewer({}, Viewer::OfTheBox);
    Phone phone;
    ASSERT_TRUE(comesOnline(viewer, 1));
    ASSERT_TRUE(viewer.walks(
        {{"[Settings] Select [Network] Right [Wi-Fi] Select", wifiPage}, {"[Café Olé] Select", "Keyboard"}}));
    phone.call("setText", R"(["open barley"])");
    tv::press("PlayPause");
    // Without this wait the client might be ended before the attempt has begun, and the test would
    // pass without having tried anything.
    ASSERT_TRUE(viewer.client().waitForOutput("associate to AP"));
    viewer.restartClient(SIGINT);
    EXPECT_TRUE(comesOnline(viewer, 1));
}

TEST(Network, AHiddenNameIsJoinedAndAMistypedOneLeavesTheCableInUse)
{
    steer({"wifi", "add", "Grüne Höhle"});
    steer({"wifi", "hide", "Grüne Höhle"});
    Viewer::skipSetup();
    Program maker({"maker"});
    Viewer viewer({}, Viewer::OfTheBox);
    Phone phone;
    ASSERT_TRUE(comesOnline(viewer, 1));
    ASSERT_TRUE(viewer.walks({{"[Settings] Select [Network] Right [Wi-Fi] Select", wifiPage},
                              {"[Hidden network] Select", "Keyboard"}}));
    phone.call("setText", R"(["Green Cave"])");
    ASSERT_TRUE(viewer.walks({{"PlayPause [None] Select", "Dialog"}, {"Back Select", "Keyboard"}}));
    // The second time online is the cable's return after the mistyped name; the network that is
    // really there then brings the third.
    EXPECT_TRUE(comesOnline(viewer, 2));
    EXPECT_TRUE(waitForSetting("settings2.json", "networkConfig.iface", 1));

    phone.call("setText", R"(["Grüne Höhle"])");
    ASSERT_TRUE(viewer.walks({{"PlayPause [None] Select", "settings/SettingsPage"}}));
    EXPECT_TRUE(comesOnline(viewer, 3));
    // Once the Wi-Fi is in use, the cable's interface has to have given up its address.
    EXPECT_TRUE(readFile("/tmp/calls").contains("ifconfig eth0 0.0.0.0"));
}

} // namespace
} // namespace velmo::test
