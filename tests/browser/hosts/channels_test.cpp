// The two ways in which commands reach a host: velmo-browser's socket and browser-standalone's FIFO.

#include "notes.h"

#include <app/ipc.h>
#include <app/keycodes.h>
#include <browserengine/jsplugin.h>
#include <datagramsocket.h>
#include <standalone/controlfifo.h>

#include <QFile>

#include <linux/input-event-codes.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace velmo::test {
namespace {

using namespace browser;
using testing::ElementsAre;
using testing::IsEmpty;

const QByteArray own = "/tmp/own.sock";
const QByteArray peer = "/tmp/peer.sock";
const QByteArray quit = R"({"cmd":"quit","args":{}})";

// Gives the permission bits alone, without the file type, or -1 when the path cannot be examined.
int modeOf(const char *path)
{
    struct stat status;
    return stat(path, &status) == 0 ? int(status.st_mode & 0777) : -1;
}

// The channel listens at its own address and is told its master's address and process, here this
// very test. The client sits at that address, so what it sends counts as the master's.
class Channel : public testing::Test {
protected:
    Channel() { EXPECT_TRUE(channel.CreateIPC(own.data(), peer.data(), getpid())); }

    // The send is complete before the channel reads, so one call both delivers the command and
    // handles it. False means that the host is to quit.
    bool goesOnAfter(const QByteArray &command)
    {
        EXPECT_TRUE(client.send(own, command));
        return channel.ProcessIpcMessages(nullptr);
    }

    ControlChannel channel;
    DatagramSocket client{peer};
};

TEST_F(Channel, CommandsReachTheEngineOrAreIgnored)
{
    const QByteArray setUrl = R"({"cmd":"SetUrl","args":{"url":"http://a/"}})";
    // Key 30 is A on the keyboard: with modifier 2 it arrives as 65, without it as 97. The
    // fraction of 30.9 is cut off and modifier 256 arrives as 0. Member names match in either
    // case, but a command such as QUIT does not. A null byte or spaces may follow the JSON, up to
    // 8192 bytes in all; one byte more and the command is dropped.
    const std::pair<QByteArray, QStringList> cases[] = {
        {R"({"args":{"key":30,"modifier":2},"cmd":"KeyPressed"})", {"key 0 65 2"}},
        {R"({ "CMD" : "KeyReleased", "Args" : {"key":30.9,"modifier":256}})", {"key 1 97 0"}},
        {R"({"cmd":"KeyPressed","args":{"key":-5,"modifier":0}})", {"key 0 -5 0"}},
        {R"({"cmd":"KeyPressed","args":{"key":"30","modifier":0}})", {}},
        {R"({"cmd":"KeyPressed","args":{"key":30}})", {}},
        {R"({"cmd":"KeyPressed","args":[30,0]})", {}},
        {R"({"cmd":"SetUrl","args":{"url":5}})", {}},
        {R"({"cmd":"SetUrl"})", {}},
        {setUrl + '\0', {"open http://a/"}},
        {setUrl.leftJustified(8192), {"open http://a/"}},
        {setUrl.leftJustified(8193), {}},
        {R"({"cmd":"QUIT"})", {}},
        {R"({"cmd":5})", {}},
        {R"(["quit"])", {}},
        {QByteArray(8000, '['), {}},
        {"", {}},
    };
    // A command that makes no sense must neither reach the engine nor end the host, so going on is
    // expected in each case.
    for (const auto &[command, calls] : cases) {
        SCOPED_TRACE(command.left(80).data());
        EXPECT_TRUE(goesOnAfter(command));
        EXPECT_EQ(engineCalls(), calls);
    }
}

TEST_F(Channel, OnlyItsMasterIsObeyed)
{
    EXPECT_EQ(modeOf(own), 0600);
    // A child process has another process ID. It replaces the master's socket file with its own,
    // so that the sender's address alone cannot give it away.
    const pid_t impostor = fork();
    if (impostor == 0) {
        unlink(peer);
        // Leaving by _exit skips the cleanup inherited from the parent. The status tells whether
        // the quit was really sent, without which the next check would prove nothing.
        _exit(DatagramSocket(peer).send(own, quit) ? 0 : 1);
    }
    int status = 0;
    waitpid(impostor, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_TRUE(channel.ProcessIpcMessages(nullptr));
    // The parent's socket is still open although its file was replaced, and its quit is obeyed.
    EXPECT_FALSE(goesOnAfter(quit));
}

TEST_F(Channel, AnAnswerTellsWhetherSomethingPlayedSinceTheLast)
{
    // Answering clears the flag, so one setting yields true once and then false. The answer ends
    // in a null byte.
    videoIsPlaying = 1;
    for (const QByteArray answer : {R"({"VideoIsPlaying":true})", R"({"VideoIsPlaying":false})"}) {
        EXPECT_TRUE(goesOnAfter(R"({"cmd":"VideoStatus"})"));
        EXPECT_EQ(client.receive(), answer + '\0');
    }
}

TEST_F(Channel, TheFirstLoadIsReportedOnceEvenToAClientThatListensLate)
{
    // With the socket file gone the report has nowhere to go, so the channel must keep it until a
    // later round finds a listener.
    unlink(peer);
    channel.reportLoadComplete(true);
    const DatagramSocket late(peer);
    channel.ProcessIpcMessages(nullptr);
    // The second round must not repeat the report, which the receive without a wait confirms
    // below.
    channel.ProcessIpcMessages(nullptr);
    EXPECT_EQ(late.receive(), QByteArray(R"({"LoadComplete":true})") + '\0');
    EXPECT_TRUE(late.receive(0ms).isNull());
}

TEST_F(Channel, TheLogShowsNoSecretOfAnAddress)
{
    for (const QByteArray url :
         {"https://a/tv?pairingCode=secret", "https://me:secret@a/", "https://a/#secret"})
        goesOnAfter(R"({"cmd":"SetUrl","args":{"url":")" + url + "\"}}");
    // The secret stands in the query, the user part and the fragment in turn. Three calls show
    // that the addresses were really opened, so an empty filter result means something.
    EXPECT_EQ(engineCalls().size(), 3);
    EXPECT_THAT(logLines().filter("secret"), IsEmpty());
}

TEST(KeyCodes, FollowAUsKeyboard)
{
    // Keys without a character give values from 0xE000 on, mostly the same with shift; minus is
    // one of them, yet gives an underscore when shifted. KEY_LINEFEED gives 0, and 112 comes back
    // unchanged. Control does not alter the plain value.
    const struct {
        int code, plain, shifted;
    } cases[] = {
        {KEY_ESC, 0xE02D, 0xE02D},
        {KEY_1, '1', '!'},
        {KEY_MINUS, 0xE031, '_'},
        {KEY_Q, 'q', 'Q'},
        {KEY_ENTER, 0xE037, 0xE037},
        {KEY_APOSTROPHE, '\'', '"'},
        {KEY_BACKSLASH, '\\', '|'},
        {KEY_SLASH, '/', '?'},
        {KEY_SPACE, 0xE036, 0xE036},
        {KEY_F10, 0xE00A, 0xE00A},
        {KEY_KP0, '0', '0'},
        {KEY_F12, 0xE00C, 0xE00C},
        {KEY_KPJPCOMMA, 0xE014, 0xE014},
        {KEY_LINEFEED, 0, 0},
        {KEY_UP, 0xE029, 0xE029},
        {KEY_DELETE, 0xE033, 0xE033},
        {112, 112, 112},
    };
    for (const auto &[code, plain, shifted] : cases) {
        EXPECT_EQ(TranslateGogiKey(code, GOGI_MODIFIER_CONTROL), plain) << code;
        EXPECT_EQ(TranslateGogiKey(code, GOGI_MODIFIER_SHIFT), shifted) << code;
    }
}

/// A page's controller object, as the engine would hold it.
class Controller : public testing::Test {
protected:
    Controller()
    {
        EXPECT_TRUE(fifo.initialize_ipc("/tmp/fifo"));
        EXPECT_EQ(modeOf("/tmp/fifo"), 0600);

        // The plug-in asks the engine for a function object when a method is read. Keeping the
        // function pointer lets the tests call it with no engine there. The lambda must convert to
        // a plain pointer and so cannot capture, which is why lastMade is static.
        engine.createFunction = [](auto, auto, auto, jsplugin_function call, auto...) {
            lastMade = call;
            return int(JSP_CREATE_DONE);
        };
        jsplugin_capability_table *plugin = nullptr;
        jsplugin_capabilities(&plugin, &engine);
        jsplugin_setter setter;
        jsplugin_destructor destructor;
        jsplugin_notify notify;
        plugin->handleObjectHook(nullptr, &object, 0, nullptr, &getter, &setter, &destructor, &notify,
                                 &notify, &notify);
    }

    // Reading the method makes the plug-in hand over its function, which is then called at once as
    // a script would. The return value is the status of the call, not its result.
    int call(const char *method, std::vector<jsplugin_value> arguments = {})
    {
        jsplugin_value result{};
        EXPECT_EQ(getter(&object, method, &result), JSP_GET_VALUE_CACHE);
        return lastMade(&object, nullptr, int(arguments.size()), arguments.data(), &result);
    }

    static inline jsplugin_function lastMade;
    jsplugin_engine_callbacks engine{};
    jsplugin_obj object{};
    jsplugin_getter getter = nullptr;
    ControlFifo fifo;
};

TEST_F(Controller, SteersTheMainWindowUntilItExits)
{
    // Of the 400 characters 255 arrive. The two calls without a string throw and send nothing.
    const QByteArray longUrl(400, 'u');
    jsplugin_value url{JSP_TYPE_STRING, {}};
    url.string = longUrl;
    call("openUrl", {url});
    EXPECT_EQ(call("openUrl"), JSP_CALL_EXCEPTION);
    EXPECT_EQ(call("openUrl", {{JSP_TYPE_NUMBER, {}}}), JSP_CALL_EXCEPTION);
    for (const char *method : {"back", "forward", "stop", "reload", "exit", "back"})
        call(method);

    // Reading ends at the exit with false, so the second back never reaches the engine, and the
    // FIFO's file is removed.
    EXPECT_FALSE(fifo.read_ipc_input(nullptr));
    EXPECT_THAT(engineCalls(), ElementsAre("open " + longUrl.left(255), "back", "forward", "stop", "reload"));
    EXPECT_FALSE(QFile::exists("/tmp/fifo"));
}

TEST_F(Controller, AFloodOfCallsDoesNotHangTheBrowser)
{
    // Nothing reads the FIFO meanwhile, so a write that waited for room would hang here. One read
    // afterwards brings some of the stops but not all.
    for (int i = 0; i < 5000; ++i)
        call("stop");
    EXPECT_TRUE(fifo.read_ipc_input(nullptr));
    EXPECT_THAT(engineCalls().size(), testing::AllOf(testing::Gt(0), testing::Lt(5000)));
}

TEST(Fifo, AFileInItsPlaceIsRefusedAndKept)
{
    writeFile("/tmp/precious", "data");
    EXPECT_FALSE(ControlFifo().initialize_ipc("/tmp/precious"));
    EXPECT_EQ(readFile("/tmp/precious"), "data");
}

} // namespace
} // namespace velmo::test
