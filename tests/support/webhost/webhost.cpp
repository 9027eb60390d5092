/*
 * Starts the browser engine on a DirectFB surface in memory and drives it in slices from Qt's
 * event loop. The engine reports through two callbacks: notify() appends to the list of events,
 * and flush() copies what was painted into the picture. The waiting methods look at these two
 * while waitUntil() runs the loop, and with it the slices. Answers from JavaScript arrive in the
 * same list, as platform messages. open() and back() empty the list first, so a test must look at
 * earlier events before it calls them.
 */
#include "webhost.h"

#include <QDeadlineTimer>

#include <directfb.h>

namespace velmo::test {

namespace {

/// Else Qt's loop would run the engine's work behind the slices' back.
const bool withoutGlib = qputenv("QT_NO_GLIB", "1");

// notify() is given no pointer to its host, unlike flush(), and finds it here.
WebHost *theHost = nullptr;

} // namespace

WebHost::WebHost() : m_picture(width, height, QImage::Format_ARGB32_Premultiplied)
{
    // This must be set before op_create_opera() receives notify(), which goes through it.
    theHost = this;
    m_picture.fill(0);
    if (!qEnvironmentVariableIsSet("OPERA_DIR"))
        qputenv("OPERA_DIR", "/opt/velmo/browser/opera_dir");

    DirectFBInit(nullptr, nullptr);
    // DirectFB takes options only between DirectFBInit() and DirectFBCreate().
    const std::pair<const char *, const char *> options[] = {
        {"module-dir", DIRECTFB_MODULES}, {"system", "dummy"},    {"quiet", nullptr},
        {"no-sighandler", nullptr},       {"no-cursor", nullptr}, {"disable-module", "linux_input"}};
    for (const auto &[name, value] : options)
        DirectFBSetOption(name, value);
    DFBSurfaceDescription description = {};
    description.flags = DFBSurfaceDescriptionFlags(DSDESC_WIDTH | DSDESC_HEIGHT | DSDESC_PIXELFORMAT);
    description.width = width;
    description.height = height;
    description.pixelformat = DSPF_ARGB;
    const GOGI_FontFamilies fonts = {"serif",      "sans-serif", "sans-serif",
                                     "sans-serif", "monospace",  "sans-serif"};
    // The calls build on one another, and the first that returns something other than 0 ends the
    // chain.
    if (DirectFBCreate(&m_dfb) || m_dfb->CreateSurface(m_dfb, &description, &m_backBuffer) ||
        gogi_init_dfb(m_dfb) ||
        gogi_new_screen(width, height, width * 4, GOGI_BGRA32, m_backBuffer, this, &screen) ||
        gogi_set_flush_callback(flush, screen) || op_create_opera(&opera, notify, &fonts, 0) ||
        op_create_window(opera, &window, nullptr, screen))
        throw std::runtime_error("The engine doesn't start");

    // Two things bring the next slice: the engine's own descriptor, and a timer with the delay
    // that the last slice asked for.
    m_wakeup = std::make_unique<QSocketNotifier>(op_get_wakeup_fd(opera), QSocketNotifier::Read);
    QObject::connect(m_wakeup.get(), &QSocketNotifier::activated, [this] { runSlice(); });
    m_nextSlice.setTimerType(Qt::PreciseTimer);
    m_nextSlice.callOnTimeout([this] { runSlice(); });
    m_nextSlice.start(0);
}

WebHost::~WebHost()
{
    // Everything goes in the reverse order of its making. The notifier is first, as it watches a
    // descriptor of the engine.
    m_wakeup.reset();
    op_terminate_opera(opera);
    gogi_shutdown();
    m_backBuffer->Release(m_backBuffer);
    m_dfb->Release(m_dfb);
}

void WebHost::runSlice()
{
    const QDeadlineTimer budget(20ms);
    int rest = 0;
    // A rest of 0 means that more work is due now. After 20 ms the loop gives way all the same, so
    // that Qt's other timers and sockets get their turn, and start(0) carries on afterwards. A
    // rest of 15 puts the next slice off by 15 ms.
    do
        rest = op_run_slice(opera);
    while (rest == 0 && !budget.hasExpired());
    m_nextSlice.start(rest);
}

int WebHost::notify(GOGI_Opera *, GOGI_OperaWindow *window, int kind, GogiOperaEventData *data)
{
    // The copy of the data is shallow, so the texts are put into a string of the event's own while
    // they can still be read. Null ones add nothing.
    Event event = {kind, window, *data, {}};
    for (const char *text : {data->url, data->text, data->dialog.message, data->authentication.message})
        event.text += text;
    // The event is in the list before the handler sees it, so a handler that calls take() or
    // clears the list affects this one too.
    theHost->events.append(event);
    return theHost->handler ? theHost->handler(event) : GOGI_OK;
}

void WebHost::flush(const GOGI_Rect *rects, int count, void *data)
{
    auto *self = static_cast<WebHost *>(data);
    void *pixels = nullptr;
    int pitch = 0;
    self->m_backBuffer->Lock(self->m_backBuffer, DSLF_READ, &pixels, &pitch);
    for (const GOGI_Rect *rect = rects; rect != rects + count; ++rect) {
        // Rows are copied one by one, because the surface's pitch may be more than four bytes per
        // pixel of its width. A rectangle at x 10 with width 5 copies 20 bytes from offset 40 of
        // each row.
        for (int y = rect->y; y < rect->y + rect->height; ++y)
            memcpy(self->m_picture.scanLine(y) + 4 * rect->x,
                   static_cast<char *>(pixels) + y * pitch + 4 * rect->x, 4 * rect->width);
    }
    self->m_backBuffer->Unlock(self->m_backBuffer);
    if (self->flushed)
        self->flushed();
}

int WebHost::open(const QString &url, GOGI_OperaWindow *other)
{
    // Otherwise the end of an earlier load could pass for that of this one.
    events.clear();
    op_open_url(other ? other : window, qUtf8Printable(url));
    const Event finished = take(GOGI_EVENT_LOADING_FINISHED);
    return finished.kind ? finished.data.loadStatus : -1;
}

int WebHost::show(const QByteArray &html)
{
    const QString path = appFolder + QString("/index.html");
    writeFile(path, "<!doctype html><meta charset=utf-8>" + html);
    return open(path);
}

QString WebHost::evaluate(const QString &expression, GOGI_OperaWindow *other)
{
    // The number keeps a late answer to an earlier question from being taken for this one. The
    // colon keeps 1 apart from 11.
    const QString mark = QString("answer %1: ").arg(++m_lastQuestion);
    // The async function turns a throw and a rejected promise alike into text that begins with
    // "threw". An expression that doesn't parse posts nothing, so the result is "no answer" once
    // the wait has run out.
    const QString script = QString("(async () => String(%1))().catch(error => 'threw ' + error)"
                                   ".then(text => opera.postPlatformMessage('%2' + text))")
                               .arg("await (" + expression + ")", mark);
    op_execute_atvef_javascript(other ? other : window, qUtf8Printable(script));
    QString answer = "no answer";
    (void)waitUntil([&] {
        const auto found = std::find_if(events.begin(), events.end(),
                                        [&](const Event &event) { return event.text.startsWith(mark); });
        if (found == events.end())
            return false;
        answer = found->text.mid(mark.size());
        events.erase(found);
        return true;
    });
    return answer;
}

testing::AssertionResult WebHost::waitFor(const QString &condition)
{
    QString last;
    // An expression that throws, perhaps because its element isn't there yet, gives a text other
    // than "true" and is tried again.
    if (waitUntil([&] { return (last = evaluate("Boolean(" + condition + ")")) == "true"; }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << qPrintable(condition + ": " + last);
}

WebHost::Event WebHost::take(int kind)
{
    if (!waitUntil([&] { return count(kind) > 0; })) {
        ADD_FAILURE() << "no event of the kind " << kind;
        return {};
    }
    const auto found =
        std::find_if(events.begin(), events.end(), [&](const Event &event) { return event.kind == kind; });
    // The oldest of its kind goes; the others stay in their order.
    return events.takeAt(int(found - events.begin()));
}

int WebHost::count(int kind) const
{
    return int(
        std::count_if(events.begin(), events.end(), [&](const Event &event) { return event.kind == kind; }));
}

void WebHost::press(int key, int modifiers)
{
    gogi_keyboard_evt(GOGI_KEY_PRESSED, key, modifiers);
    gogi_keyboard_evt(GOGI_KEY_RELEASED, key, modifiers);
}

GOGI_Back WebHost::back()
{
    if (m_lastBack == GOGI_BACK_WARNS)
        runFor(400ms);
    else // The last key may still be at work.
        evaluate("(async () => { for (let i = 0; i < 3; ++i) await new Promise(requestAnimationFrame) })()");
    // Emptied after the wait and before the key, so that the event taken below belongs to this
    // press.
    events.clear();
    press(GOGI_KEY_ESCAPE);
    return m_lastBack = GOGI_Back(take(GOGI_EVENT_BACK).data.back);
}

testing::AssertionResult WebHost::waitForPixel(int x, int y, QRgb wanted, int tolerance)
{
    // Read anew at each check, since flush() changes the picture meanwhile. The point must lie
    // inside the picture.
    const auto shown = [&] { return reinterpret_cast<const QRgb *>(m_picture.constScanLine(y))[x]; };
    const auto isNear = [&](int shift) {
        return std::abs(int(shown() >> shift & 0xff) - int(wanted >> shift & 0xff)) <= tolerance;
    };
    // Blue, green, red and alpha are compared one by one: with a tolerance of 2, a wanted 0x80
    // accepts 0x7e to 0x82.
    if (waitUntil([&] { return isNear(0) && isNear(8) && isNear(16) && isNear(24); }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the pixel is " << qPrintable(QString::number(shown(), 16));
}

} // namespace velmo::test
