// What the binding offers beyond the music plug-in's needs, through a small plug-in of the test's own.

#include "musicpage.h"

#include "jspp/arrays.h"
#include "jspp/hooks.h"
#include "session/session.h"

using namespace velmo::test;

namespace {

// A plug-in object whose members each show one case of the binding: kept arrays, dates, clashing
// names, foreign exceptions and calls back into the page. It also offers a session and a plug-in,
// to follow an event from one to the other.
class Toy : public jspp::interface {
public:
    Toy()
    {
        const int numbers[] = {4, 5, 6};
        // The array is made once and kept by the lambda. Were it made at each reading, a value set
        // by the page would be lost and toy.numbers would not equal itself.
        _attribute_get("numbers", [list = std::make_shared<jspp::number_array>(numbers, 3)](
                                      jspp::result_context &result) { result.return_interface(list); });
        _attribute_get("epoch", [](jspp::result_context &result) { result.return_js_date("0"); });
        _attribute_get("session",
                       [this](jspp::result_context &result) { result.return_interface(m_session); });
        _attribute_get("plugin", [this](jspp::result_context &result) { result.return_interface(m_plugin); });
        // The name is taken by the function itself, so registering the constant throws while the
        // page's call runs.
        _function(
            "clash", [this](jspp::function_context &) { _enum("clash", 1); }, "");
        // An int is no std::exception, so this takes the binding's last way of reporting.
        _function(
            "fail", [](jspp::function_context &) { throw 1; }, "");
        _function("callNow", callNow, "o");
        _function(
            "finish", [this](jspp::function_context &) { finish(); }, "");
    }

private:
    static void callNow(jspp::function_context &call)
    {
        // An empty jspp::object reaches the page as undefined, while add_null gives a real null,
        // whose typeof is "object".
        auto arguments = jspp::call_parameters::of(7, true, "text", call.object(0), jspp::object());
        arguments.add_null();
        arguments.add_undefined();
        call.object(0).call(arguments);
    }

    // Both events are triggered on the session, but the page listens for the second one on the
    // plug-in, so it must be passed on.
    void finish()
    {
        m_session->triggerEndOfTrackEvent();
        m_session->triggerTrackCompleteEvent();
    }

    // Members are initialised in this order, and the session needs the plug-in.
    const opera::shared_ptr<SpotifyPlugin> m_plugin = std::make_shared<SpotifyPlugin>();
    const opera::shared_ptr<Session> m_session = std::make_shared<Session>(m_plugin);
};

using Jspp = MusicPage;

TEST_F(Jspp, ServesAnObjectElement)
{
    host.show("<object id=toy type=application/x-toy></object>");
    ASSERT_TRUE(host.waitFor("toy.epoch"));
    // The array set in a goes on into the later cases. An index of 1.9 is cut to 1 and finds the 9
    // just stored; 3 and -1 lie outside the three elements and throw.
    expectAll({
        {"toy.epoch.toISOString()", "1970-01-01T00:00:00.000Z"},
        {"toy.clash()", "threw Already registered"},
        {"toy.fail()", "threw JSPP: Unknown exception type"},
        {"toy.callNow((...values) => got = values), got.map(value => typeof value)",
         "number,boolean,string,function,undefined,object,undefined"},
        {"a = toy.numbers, a[1] = 9, [a.length, a.item(1.9), a === toy.numbers]", "3,9,true"},
        {"a[3] = 'x'", "threw Out of bounds array access"},
        {"a[1] = 'x'", "threw Not a number"},
        {"a.item(-1)", "threw Out of bounds array access"},
    });
    host.evaluate(R"(log = [], toy.session.addEventListener('EndOfTrack', () => log.push('end')),
        toy.plugin.addEventListener('TrackComplete', () => log.push('complete')), toy.finish())");
    EXPECT_THAT(heard(2), testing::ElementsAre("end", "complete"));
}

} // namespace

// The entry point through which the engine learns of the plug-in; here it offers the toy.
int jsplugin_capabilities(jsplugin_capability_table **capabilities, jsplugin_engine_callbacks *callbacks)
{
    JSPP_functions functions;
    functions.object_types = {"application/x-toy"};
    functions.object_factory = [](const std::string &) -> opera::shared_ptr<jspp::interface> {
        return std::make_shared<Toy>();
    };
    // The host decides alone; scheme and port are ignored.
    functions.access_check = [](const std::string &, const std::string &host, int) {
        return host == WebHost::appFolder;
    };
    *capabilities = jspp_capabilities(functions, callbacks);
    return 0;
}
