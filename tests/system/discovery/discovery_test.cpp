// A phone with an Avahi of its own looks for the whole running box across the network.

#include <pc/box.h>

#include <QSet>

#include <optional>

namespace velmo::test {
namespace {

// The television and the phone run as two lasting programs on one box. They are declared after it
// and so end before it. The tests judge by what the phone's browsing has printed so far.
class Discovery : public testing::Test {
protected:
    /// `before` is what the phone does before it browses.
    void startPhone(const QString &before = "true")
    {
        // The loop waits for the phone's own daemon, without which avahi-browse fails. The last
        // command keeps running, so its output grows as services come and go.
        phone.emplace(box.command(
            "/etc/init.d/discovery phone; until avahi-browse -at >/dev/null 2>&1; do sleep 0.1; done; " +
                before + "; avahi-browse --resolve --parsable _velmotv-jsonrpc._tcp",
            {"--phone"}));
    }

    /// The names under which the phone now sees the box's address and port.
    QStringList names()
    {
        // Replays the whole output each time. A "=" line is a resolved service and adds its name,
        // and a "-" line takes it away. Field 3 is the name, 7 the address and 8 the port.
        QSet<QString> names;
        for (const QString &line : phone->output().split('\n').filter(";wlan0;IPv4;")) {
            const QStringList fields = line.split(';');
            // value() gives an empty string where a line has not fully arrived yet.
            if (fields[0] == "=" && fields.value(7) == "198.51.100.10" && fields.value(8) == "4715")
                names.insert(fields[3]);
            else if (fields[0] == "-")
                names.remove(fields[3]);
        }
        return names.values();
    }

    bool findsOnly(const QString &name)
    {
        // The list must hold this one name and no other, so an old name that lingers after a
        // rename fails the check.
        return waitUntil([&] { return names() == QStringList{name}; });
    }

    void switchOn(const QString &script)
    {
        // The settings are written before the script runs, so that init finds them.
        television.emplace(
            box.command(R"(echo '{"ftuInitialState":5}' >/.velmo/settings2.json; echo up; )" + script));
        ASSERT_TRUE(television->waitForOutput("up"));
    }

    Box box;
    std::optional<Program> television;
    std::optional<Program> phone;
};

TEST_F(Discovery, FollowsARenameByThePhoneAndARestartedDaemon)
{
    switchOn("init");
    startPhone();
    ASSERT_TRUE(findsOnly("02005E100001"));

    const auto call = [&](const QString &method, const QString &params = "[]") {
        // The shell gets the request in single quotes, so the parameters must not contain one.
        const QString request = R"({"jsonrpc":"2.0","id":1,"method":"%1","params":%2})";
        return box.runOnPhone("echo '" + request.arg(method, params) + "' | busybox nc 198.51.100.10 4715")
            .output;
    };
    ASSERT_TRUE(
        waitUntil([&] { return readFile(box.path("/var/log/messages")).contains("resources loaded"); }));
    // The settings are the last section, and the devices their last group but one.
    box.run("tvctl key " + QString("Right ").repeated(8) + "Select " + QString("Down ").repeated(12) +
            "Up Right Select");
    // The keys take a while to have their effect, so the text is sent again until the answer says
    // true.
    ASSERT_TRUE(waitUntil([&] { return call("setText", R"(["Den"])").contains("true"); }));
    call("pressPlayPauseKey");
    ASSERT_TRUE(findsOnly("Den"));

    box.run("avahi-daemon --kill");
    // The old entry must be gone first, or the check after the restart could pass on what the
    // phone saw before.
    ASSERT_TRUE(waitUntil([&] { return names().isEmpty(); }));
    box.run("/etc/init.d/discovery");
    EXPECT_TRUE(findsOnly("Den"));
    EXPECT_FALSE(phone->output().contains(";wlan0;IPv6;")) << "nobody listens there";
}

TEST_F(Discovery, TakesAnotherNameWhenItsOwnIsTaken)
{
    // The box holds init back until /tmp/go exists, so the phone can claim the name "Den" before
    // it.
    switchOn(R"(echo '{"manual_name":"Den"}' >/.velmo/devicesettings.json;)"
             "until [ -e /tmp/go ]; do sleep 0.1; done; init");
    // The single & leaves the publisher running in the background while the phone goes on to
    // browse. Its port 1 keeps names() from counting it as the box.
    startPhone("avahi-publish --service Den _velmotv-jsonrpc._tcp 1 & true");
    ASSERT_TRUE(phone->waitForOutput("Established under name"));
    writeFile(box.path("/tmp/go"), "");
    // avahi-browse writes special characters as a backslash and three decimal digits: 032 is the
    // space and 035 the #, so the final 2 is a plain digit.
    EXPECT_TRUE(findsOnly(R"(Den\032\0352)")) << "\"Den #2\"";
}

} // namespace
} // namespace velmo::test
