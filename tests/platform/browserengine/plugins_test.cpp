/*
 * Exercises the plug-in interface with a small plug-in that is part of the test program itself.
 * The engine calls jsplugin_capabilities(), which hands over a table of hooks and keeps the
 * engine's callbacks; from then on pages reach get(), set() and the methods through the global or
 * an element. The hooks record what happens in the shared variable plugin, and the tests compare
 * that with what the page saw. Nothing resets those records, so a test that checks exact counts or
 * calls needs a process in which no earlier page has used the plug-in.
 */
#include <support/webserver.h>
#include <webhost/webhost.h>

#include <browserengine/jsplugin.h>

#include "plugins/objects.h"

using namespace velmo;
using namespace velmo::test;

namespace {

/// A plug-in with the global "Box" and the element type "application/x-box". Each of its objects stores a
/// text.
struct {
    jsplugin_engine_callbacks *engine = nullptr;
    QStringList calls;
    QStringList origins;
    // No port equals -1, so until a test sets this, access is granted only where the port is 0, as
    // it is for local files.
    int trustedPort = -1;
    // Goes up in fill() and down in destroy(). Function objects made in get() aren't counted.
    int living = 0;
    int polls = 0;
    /// The page's object that keep() was given last, and the one before.
    jsplugin_obj *kept = nullptr;
    jsplugin_obj *dropped = nullptr;
} plugin;

// Valid only between fill() and destroy(), which create and delete the string.
std::string &textOf(jsplugin_obj *object)
{
    return *static_cast<std::string *>(object->plugin_private);
}

// Stores the pointer and copies nothing, so the content has to live until the engine has read it.
jsplugin_value text(const char *content, jsplugin_type type = JSP_TYPE_STRING)
{
    jsplugin_value value = {type, {}};
    value.string = content;
    return value;
}

// Declared ahead because makeObject() passes it on, while its body needs the methods, one of which
// calls makeObject().
int get(jsplugin_obj *object, const char *name, jsplugin_value *result);

int set(jsplugin_obj *object, const char *name, jsplugin_value *value)
{
    if (std::string(name) != "text")
        return JSP_PUT_NOT_FOUND;
    if (value->type != JSP_TYPE_STRING) {
        *value = text("Not a string");
        return JSP_PUT_EXCEPTION;
    }
    textOf(object) = value->string;
    return JSP_PUT_DONE;
}

void fill(jsplugin_obj *object)
{
    object->plugin_private = new std::string;
    ++plugin.living;
}

int destroy(jsplugin_obj *object)
{
    delete &textOf(object);
    --plugin.living;
    return JSP_DESTROYED;
}

// If the engine creates nothing, the value carries a null object and the count of living ones
// stays right.
jsplugin_value makeObject(jsplugin_obj *reference)
{
    jsplugin_value value = {JSP_TYPE_PLUGIN_OBJECT, {}};
    if (plugin.engine->createObject(reference, get, set, destroy, nullptr, &value.object) == JSP_CREATE_DONE)
        fill(value.object);
    return value;
}

// The head of a function with the engine's signature. It captures nothing, so it converts to the
// plain function pointer that the map holds.
#define PLUGIN_METHOD                                                                                        \
    [](jsplugin_obj * self [[maybe_unused]], jsplugin_obj *, int count [[maybe_unused]],                     \
       jsplugin_value *arguments [[maybe_unused]], jsplugin_value *result [[maybe_unused]]) -> int

// The bodies use the comma operator: they store the result first and then return the code that
// tells the engine how to read it.
const std::map<std::string, jsplugin_function> methods = {
    {"echo", PLUGIN_METHOD{return *result = arguments[0], JSP_CALL_VALUE;
} // namespace
}
, {"read", PLUGIN_METHOD{return *result = text(textOf(self).c_str()), JSP_CALL_VALUE;
}
}
, {"make", PLUGIN_METHOD{return *result = makeObject(self), JSP_CALL_VALUE;
}
}
, {"date", PLUGIN_METHOD{return *result = text("new Date(0)", JSP_TYPE_EXPRESSION), JSP_CALL_VALUE;
}
}
, {"fail", PLUGIN_METHOD{return *result = text("No luck"), JSP_CALL_EXCEPTION;
}
}
, {"gone", PLUGIN_METHOD{return JSP_CALL_NO_METHOD;
}
}
, {"keep",
   PLUGIN_METHOD{return plugin.dropped = std::exchange(plugin.kept, arguments[0].object), JSP_CALL_NO_VALUE;
}
}
, {"kept", PLUGIN_METHOD{return *result = {JSP_TYPE_PAGE_OBJECT, {plugin.kept}}, JSP_CALL_VALUE;
}
}
,
    // Calls the first argument with each of the others.
    {"each", PLUGIN_METHOD{for (int i = 1; i < count; ++i) plugin.engine->callFunction(
                 self, nullptr, arguments[0].object, 1, &arguments[i], nullptr, nullptr);
return JSP_CALL_NO_VALUE;
}
}
,
}
;

// Methods come first and are wrapped in a function object, which the engine may cache. Of the
// other names, "broken" throws, "text" gives the stored string, and the rest are not found,
// whatever result holds by then.
int get(jsplugin_obj *object, const char *name, jsplugin_value *result)
{
    if (const auto method = methods.find(name); method != methods.end()) {
        result->type = JSP_TYPE_PLUGIN_OBJECT;
        plugin.engine->createFunction(object, nullptr, nullptr, method->second, nullptr, "", nullptr, nullptr,
                                      &result->object);
        return JSP_GET_VALUE_CACHE;
    }
    const bool isBroken = std::string(name) == "broken";
    *result = text(isBroken ? "Out of order" : textOf(object).c_str());
    return isBroken ? JSP_GET_EXCEPTION : std::string(name) == "text" ? JSP_GET_VALUE : JSP_GET_NOT_FOUND;
}

} // namespace

// Stands outside the unnamed namespace because the engine has to find it by its name when linking.
// The table and the name lists are static, as the engine uses them after this function has
// returned.
int jsplugin_capabilities(jsplugin_capability_table **capabilities, jsplugin_engine_callbacks *callbacks)
{
    static const char *const names[] = {"Box", nullptr}, *const types[] = {"application/x-box", nullptr};
    static jsplugin_capability_table table = {};
    table.globalNames = names;
    table.objectTypes = types;
    // Makes a new object on every call, so Box === Box holds in a page only because the engine
    // caches the first one.
    table.globalGetter = [](jsplugin_obj *root, const char *, jsplugin_value *result) -> int {
        *result = makeObject(root);
        return JSP_GET_VALUE_CACHE;
    };
    table.initHook = [](jsplugin_obj *root) {
        plugin.calls << "init";
        // Returns 1 on the first two calls and 0 on the third, when polls reaches 3, which ends
        // the polling.
        plugin.engine->addPollFunction(root, 20,
                                       [](const jsplugin_obj *) { return int(++plugin.polls < 3); });
        plugin.engine->addUnloadListener(root, [](jsplugin_obj *) { plugin.calls << "unload"; });
    };
    // Records how many objects are left, so "destroy with 0" proves that they were destroyed
    // before the hook ran.
    table.destroyHook = [](jsplugin_obj *) { plugin.calls << QString("destroy with %1").arg(plugin.living); };
    // The element becomes an object like any other, with its last attribute as text: id, type and
    // title=parsed give "title=parsed". It reads attributes[count - 1], so it relies on at least
    // one attribute, which the type provides.
    table.handleObjectHook = [](jsplugin_obj *, jsplugin_obj *element, int count, jsplugin_attr *attributes,
                                jsplugin_getter *getter, jsplugin_setter *setter,
                                jsplugin_destructor *destructor, jsplugin_notify *, jsplugin_notify *inserted,
                                jsplugin_notify *removed) -> int {
        fill(element);
        textOf(element) = attributes[count - 1].name + std::string("=") + attributes[count - 1].value;
        std::tie(*getter, *setter, *destructor) = std::tuple(&get, &set, &destroy);
        *inserted = [](jsplugin_obj *) { plugin.calls << "inserted"; };
        *removed = [](jsplugin_obj *) { plugin.calls << "removed"; };
        return JSP_CREATE_DONE;
    };
    table.allowAccessHook = [](const char *protocol, const char *host, int port) {
        plugin.origins << QString("%1 %2 %3").arg(protocol, host).arg(port);
        return int(port == 0 || port == plugin.trustedPort);
    };
    // Marks the object kept last, so that the page's garbage collector spares it. The dropped one
    // isn't marked and may go.
    table.gcTraceHook = [](jsplugin_obj *) { return plugin.engine->gcMark(plugin.kept), 0; };
    plugin.engine = callbacks;
    *capabilities = &table;
    return 0;
}

namespace {

TEST(Plugins, PagesReadWriteAndCall)
{
    // The rows run in order in one page and build on each other: the element's parsed text has to
    // be read before the next row replaces it. Three million characters pass while ten million are
    // refused, and a method refuses a receiver that isn't a plug-in object of its own window.
    const std::pair<const char *, const char *> cases[] = {
        {"[1.5, 'ñ€😀', true, null, undefined, Box, window, Box.echo].every(v => Box.echo(v) === v)", "true"},
        {"Box === Box && Box.make() !== Box.make()", "true"},
        {"Box.text = 'hello', [Box.text, Box.read(), 'text' in Box, 'other' in Box]",
         "hello,hello,true,false"},
        {"Box.mine = 5, [Box.mine, Box.unknown, String(Box)]", "5,,[object Object]"},
        {"Box.date().getTime()", "0"},
        {"Box.text = 'x'.repeat(3e6), Box.text.length", "3000000"},
        {"Box.text = 1", "threw Not a string"},
        {"Box.broken", "threw Out of order"},
        {"Box.fail()", "threw No luck"},
        {"Box.gone()", "threw TypeError: The object has no such method"},
        {"Box.text = 'x'.repeat(1e7)", "threw RangeError: The arguments are too large"},
        {"Box.read.call({})", "threw TypeError: Illegal invocation"},
        {"Box.read.call(Object.create(Box))", "threw TypeError: Illegal invocation"},
        {"Box.read.call(Box.echo)", "threw TypeError: The plug-in refuses this"},
        {"Box.read.call(frames[0].Box)", "threw TypeError: Illegal invocation"},
        {"Box.keep(window), frames[0].Box.kept()", "null"},
        {"element.text", "title=parsed"},
        {"element.text = 'new', [element.read(), element.id]", "new,element"},
        {"Object.assign(document.createElement('object'), { type: 'application/x-box' }).read()",
         "type=application/x-box"},
        {"Object.assign(document.createElement('object'), { type: 'other' }).read", "undefined"},
    };
    writeFile("/tmp/app/frame.html", "");
    WebHost host;
    host.show(
        "<object id=element type=application/x-box title=parsed></object><iframe src=frame.html></iframe>");
    for (const auto &[expression, result] : cases)
        EXPECT_EQ(host.evaluate(expression), result) << expression;
}

// Callbacks that the plug-in asks for have run by the time its method returns to the page, nested
// ones inside their caller: 1, 1a, 1b, then 2, 2a, 2b. An exception in one doesn't stop the next,
// and a recursion ends by itself. A callback that never returns must not keep the host from
// opening another page.
TEST(Plugins, CallbacksRunInOrderAndNeverHoldTheHost)
{
    WebHost host;
    host.show("<script>seen = []</script>");
    EXPECT_EQ(host.evaluate(
                  "Box.each(v => { seen.push(Box.echo(v)); throw 'up' }, 1, 2), seen.push('after'), seen"),
              "1,2,after");
    EXPECT_EQ(
        host.evaluate("seen = [], Box.each(v => { for (const end = Date.now() + 400; Date.now() < end;);"
                      "seen.push(v); Box.each(w => seen.push(w), v + 'a', v + 'b') }, 1, 2), seen"),
        "1,1a,1b,2,2a,2b");
    EXPECT_EQ(host.evaluate(
                  "depth = 0, Box.each(function deeper() { ++depth; Box.each(deeper, 0) }, 0), depth > 8"),
              "true");

    op_execute_atvef_javascript(
        host.window, "Box.each(() => { opera.postPlatformMessage('now'); for (;;) Box.text }, 1, 2)");
    host.take(GOGI_EVENT_PLATFORM_MESSAGE);
    EXPECT_EQ(host.open("opera:blank"), GOGI_LOAD_DONE);
    EXPECT_EQ(plugin.living, 0);
}

// The plug-in is started by the first use of an object, not by the element being there. From then
// on the recorded calls have to follow in a fixed order up to the destroy hook, and the page's
// unload handler can still call the plug-in.
TEST(Plugins, ADocumentsLifeFromItsFirstUseToItsUnloading)
{
    WebHost host;
    host.show("<object id=element type=application/x-box></object>"
              "<script>onunload = () => opera.postPlatformMessage(Box.echo('bye'))</script>");
    EXPECT_THAT(plugin.calls, testing::IsEmpty());
    host.evaluate("element.read(), element.remove()");
    EXPECT_TRUE(waitUntil([] { return plugin.polls == 3; }));
    // A fourth poll would show up in this time.
    runFor(100ms);
    EXPECT_EQ(plugin.polls, 3);

    host.evaluate(
        "mine = Box.make(), mine.text = 'alive', Array.from({ length: 1000 }, () => Box.make()).length");
    // The big arrays give the page's garbage collector a reason to run. The thousand unreferenced
    // objects must go, while the one in mine stays.
    EXPECT_TRUE(
        waitUntil([&] { return host.evaluate("new Array(1e6).fill({}).length"), plugin.living < 100; }));
    EXPECT_EQ(host.evaluate("mine.read()"), "alive");

    host.evaluate("Box.keep({}), Box.keep({ name: 'kept' })");
    // A negative result tells that the engine no longer knows the dropped object, so it has been
    // collected.
    EXPECT_TRUE(waitUntil([] { return plugin.engine->callFunction(0, 0, plugin.dropped, 0, 0, 0, 0) < 0; }));
    EXPECT_EQ(host.evaluate("Box.kept().name"), "kept");

    host.show("");
    EXPECT_EQ(host.take(GOGI_EVENT_PLATFORM_MESSAGE).text, "bye");
    EXPECT_EQ(plugin.calls, (QStringList{"init", "inserted", "removed", "unload", "destroy with 0"}));

    writeFile("/tmp/app/frame.html", "<script>Box.text</script>");
    host.show("<iframe id=frame src=frame.html></iframe>");
    EXPECT_EQ(plugin.living, 1);
    // The bound method outlives its frame. Once the frame's objects are destroyed, calling it must
    // throw rather than touch a deleted string.
    host.evaluate("method = frames[0].Box.read.bind(frames[0].Box), frame.remove()");
    EXPECT_TRUE(waitUntil([] { return plugin.living == 0; }));
    EXPECT_EQ(host.evaluate("method()"), "threw TypeError: The plug-in refuses this");
}

TEST(Plugins, APageThatStaysOpenNeverRunsOutOfObjects)
{
    WebHost host;
    host.show("");
    host.evaluate("Box.keep({})");
    // Works directly on the engine's table of objects, in the realm of the page's object that was
    // just kept, as going through a page millions of times would take too long.
    web::Objects objects(*web::Objects::behind(plugin.kept)->realm);
    const jsplugin_obj *last = nullptr;
    for (int i = 0; i < 4'100'000; ++i) {
        web::Object *object = objects.make(web::Object::Native);
        ASSERT_TRUE(object) << i;
        // A handle must not be given out again right after its object is destroyed, or a plug-in
        // still holding the old one would reach the new object.
        ASSERT_NE(object->handle, last) << "The plug-in may still know it";
        last = object->handle;
        objects.destroy(*object);
    }
}

// Both servers share an address and differ in their port. Four frames report whether they see Box:
// the trusted one does, but not the same address in a sandbox, nor the stranger's own, nor the one
// whose script sets window.origin to the trusted origin.
TEST(Plugins, OnlyAllowedOriginsSeeThem)
{
    const HttpResponse report = {200,
                                 "<script>top.postMessage(location.hash + ' ' + typeof Box, '*')</script>",
                                 {"Content-Type: text/html"}};
    WebServer trusted, stranger;
    plugin.trustedPort = QUrl(trusted.url()).port();
    trusted.answer("/", report);
    stranger.answer("/", report);
    stranger.answer("/top", {200,
                             QString(R"(<body><script>seen = []; onmessage = e => seen.push(e.data)</script>
        <iframe src="%1#trusted"></iframe><iframe src="%1#sandboxed" sandbox=allow-scripts></iframe>
        <iframe src="/#stranger"></iframe><iframe id=forged src="/#forged"></iframe>
        <script>forged.contentWindow.origin = '%1'.slice(0, -1)</script>)")
                                 .arg(trusted.url())
                                 .toUtf8(),
                             {"Content-Type: text/html"}});
    WebHost host;
    host.open(stranger.url("/top"));
    ASSERT_TRUE(host.waitFor("seen.length === 4"));
    // The reports arrive in any order, so they are sorted before comparing.
    EXPECT_EQ(host.evaluate("seen.sort()"),
              "#forged undefined,#sandboxed undefined,#stranger undefined,#trusted object");
    host.show("");
    // Refused origins are recorded as well, so the list may hold more than these two.
    EXPECT_THAT(plugin.origins,
                testing::IsSupersetOf(
                    {QString("file /tmp/app 0"), QString("http 127.0.0.1 %1").arg(plugin.trustedPort)}));
}

} // namespace
