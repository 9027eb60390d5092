#include "maker/serverws.h"

#include <kvtree/json.h>
#include <support/testing.h>

#include <QSignalSpy>
#include <QThread>

using namespace velmo;
using namespace velmo::test;

namespace {

class ServerWSTest : public testing::Test {
protected:
    ServerWSTest() { thread.start(); }
    ~ServerWSTest() override
    {
        channel.reset();
        EXPECT_TRUE(thread.wait(patience.count()));
    }

    void push(const QByteArray &message)
    {
        ASSERT_TRUE(QMetaObject::invokeMethod(channel.get(), "invokeSignal", Q_ARG(QByteArray, message)));
    }

    QThread thread;
    std::unique_ptr<ServerWS> channel = std::make_unique<ServerWS>(&thread);
};

TEST_F(ServerWSTest, AMessageReachesAtMostOneSignal)
{
    QStringList heard;
    const std::pair<const char *, void (ServerWS::*)(QString, QString)> listeners[] = {
        {"setup", &ServerWS::setupMessage},         {"settings", &ServerWS::deviceSettingsMessage},
        {"profile", &ServerWS::userProfileMessage}, {"livetv", &ServerWS::livetvMessage},
        {"recording", &ServerWS::recordingMessage}, {"epg", &ServerWS::epgMessage},
        {"system", &ServerWS::systemMessage},
    };
    for (const auto &[name, signal] : listeners) {
        QObject::connect(channel.get(), signal, [&, name = name](const QString &, const QString &params) {
            json::Value parameters;
            EXPECT_TRUE(json::Reader().parse(params, parameters));
            EXPECT_EQ(parameters.get("id").asInt(), 7);
            heard << name;
        });
    }

    const std::array<const char *, 3> cases[] = {
        {"setup", "", "setup"},
        {"settings", "system:restart", "settings"},
        {"Settings", "updated", ""},
        {"profile", "updated", "profile"},
        {"livetv", "tune", "livetv"},
        {"epg", "updated", "epg"},
        {"user", "recordings:deleted", "recording"},
        {"user", "favorite_shows:updated", "recording"},
        {"user", "favorite_shows:updated2", ""},
        {"user", "system:restart", ""},
        {"device", "recordings:record", "recording"},
        {"device", "system:restart", "system"},
        {"device", "update", ""},
        {"device\"", "system:restart", ""},
    };
    for (const auto &[component, action, listener] : cases) {
        heard.clear();
        push(QString(R"({"component": "%1", "action": "%2", "parameters": {"id": 7}})")
                 .arg(component, action)
                 .toUtf8());
        EXPECT_EQ(heard.join(' '), listener) << component << ' ' << action;
    }
}

TEST_F(ServerWSTest, EachConnectReportsAnOpeningLater)
{
    QSignalSpy opened(channel.get(), &ServerWS::connectionOpened);
    EXPECT_TRUE(channel->connect("ws://a") && channel->connect("ws://b"));
    EXPECT_EQ(opened.size(), 0);
    EXPECT_TRUE(waitUntil([&] { return opened.size() == 2; }));
}

} // namespace
