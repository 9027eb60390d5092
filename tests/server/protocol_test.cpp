#include "servertest.h"

#include <QNetworkDatagram>
#include <QUdpSocket>

#include <random>

namespace velmo::test {
namespace {

const QByteArray Yes = R"({"success":true})";
const QByteArray No = R"({"success":false})";
const QByteArray Unparsable = R"({ "success": "false" })";
const QByteArray GetResolution = R"({"action":"get_current_resolution"})";
const QByteArray Is720p = R"({"success":true,"resolution":0})";

TEST(Protocol, AnswersEachRequestWithItsTextAndOneNul)
{
    const Server server({}, {"BOARD_SETUP=hdmi modes 480p,720p,1080i,1080p;hdmi 3d lr,ou,full,packed"});
    const std::pair<QByteArray, QByteArray> dialogue[] = {
        {R"({"action":"get_resolutions"})", R"({"success":true,"resolutions":["1080p","720p","480p"]})"},
        {R"({"action":"get_television"})", R"({"on":true,"success":true})"},
        {R"({"action":"get_3d_modes"})", R"({"success":true,"modes":["full","lr","ou"]})"},
        {GetResolution, Is720p},
        {GetResolution + '\0', Is720p},
        {GetResolution + QByteArray(20000, ' '), Is720p},
        {R"({"action":"get_current_3d_mode","unused":1})", R"({"mode":"2d","success":true})"},

        {R"({"action":"set_3d","mode":"ou"})", Yes},
        {R"({"action":"set_3d","mode":"full"})", No},
        {R"({"action":"set_3d"})", No},
        {R"({"action":"get_current_3d_mode"})", R"({"mode":"ou","success":true})"},
        {R"({"action":"set_resolution","resolution":"480p"})", Yes},
        {R"({"action":"set_resolution","resolution":"1080i"})", No},
        {R"({"action":"set_resolution","resolution":1})", No},
        {GetResolution, R"({"success":true,"resolution":2})"},
        {R"({"action":"get_current_3d_mode"})", R"({"mode":"2d","success":true})"},

        {R"({"action":"set_powersave","enabled":false})", Yes},
        {R"({"action":"set_powersave","enabled":"yes"})", No},
        {R"({"action":"set_video_window_position_and_size","visible":false})", Yes},
        {R"({"action":"set_video_window_position_and_size","visible":0})", No},
        {R"({"action":"set_video_window_settings"})", Yes},
        {R"({"action":"key_press","key":"Up"})", Yes},
        {R"({"action":"key_press","key":"up"})", No},
        {R"({"action":"key_press","Key":"Up"})", No},
        {R"({"action":"set_frame_rate"})", No},
        {R"({"action":"Get_Resolutions"})", No},
        {R"({"action":"%s%n"})", No},

        {"hello", Unparsable},
        {QByteArray(1, '\0'), Unparsable},
        {R"(["action"])", Unparsable},
        {R"({"action":5})", Unparsable},
        {R"({"Action":"get_resolutions"})", Unparsable},
        {QByteArray(8192, '['), Unparsable},
        {QByteArray(8180, ' ') + GetResolution, Unparsable},
    };
    for (const auto &[request, reply] : dialogue)
        EXPECT_EQ(exchangeWithServer(request), reply + '\0') << request.left(100).constData();
}

TEST(Protocol, OffersOnlyWhatTheTelevisionHas)
{
    const Server server({}, {"BOARD_SETUP=hdmi modes 720p,1080i;hdmi 3d ou,packed"});
    EXPECT_EQ(askServer("get_resolutions"), R"({"success":true,"resolutions":["720p"]})");
    EXPECT_EQ(askServer("get_3d_modes"), R"({"success":true,"modes":["ou"]})");
    tv::command("hdmi off");
    EXPECT_EQ(askServer("get_resolutions"), R"({"success":true,"resolutions":[]})");
    tv::command("hdmi unreadable");
    EXPECT_EQ(askServer("get_resolutions"), No);
    EXPECT_EQ(askServer("get_3d_modes"), No);
}

TEST(Protocol, AnEmptyDatagramGetsNoReply)
{
    const Server server;
    QUdpSocket socket;
    ASSERT_EQ(socket.writeDatagram("", 0, QHostAddress::LocalHost, 15900), 0);
    socket.writeDatagram(GetResolution, QHostAddress::LocalHost, 15900);
    ASSERT_TRUE(socket.waitForReadyRead());
    EXPECT_EQ(socket.receiveDatagram().data(), Is720p + '\0');
}

// At one request for each idle pass of the main loop this would take half an hour.
TEST(Protocol, StillAnswersAfter10000RandomDatagrams)
{
    ASSERT_EQ(run({"server"}).status, 0);
    const QByteArray seeds[] = {
        R"({"action":"set_video_window_position_and_size","visible":true,"fb_width":1920,"fb_height":1080,)"
        R"("rect_x":-2000000000,"rect_y":0,"rect_width":1e10,"clip_x":2000000000,"clip_height":1080})",
        R"({"action":"set_video_window_settings","stretch":true,"deinterlace":[false,{"a":"\ud83d\u0000"}]})",
        R"({"action":"key_press","key":"PlayPause"})",
        QByteArray(300, 'x'),
    };
    std::mt19937 random;
    for (int i = 0; i < 10000; ++i) {
        QByteArray datagram = seeds[i % std::size(seeds)];
        const bool noise = datagram.startsWith('x');
        for (int changes = noise ? 1000 : random() % 4; changes > 0; --changes)
            datagram[int(random() % datagram.size())] =
                char(noise || random() % 2 ? random() : '0' + random() % 10);
        const QByteArray reply = exchangeWithServer(datagram);
        ASSERT_THAT(reply, testing::AnyOf(Yes + '\0', No + '\0', Unparsable + '\0'))
            << datagram.toHex().constData();
    }
    EXPECT_EQ(askServer("get_current_resolution"), Is720p);
}

} // namespace
} // namespace velmo::test
