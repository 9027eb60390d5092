#pragma once

#include <support/testing.h>

#include <browserengine/opera.h>

#include <QImage>
#include <QSocketNotifier>
#include <QTimer>

namespace velmo::test {

/// A small host of the browser engine, with one window on a screen in memory. It works while the test's event
/// loop runs. One in a process.
///
///     WebHost host;
///     host.show("<p id=a>Hello");
///     EXPECT_EQ(host.evaluate("a.textContent"), "Hello");
class WebHost {
public:
    static constexpr int width = 1280, height = 720;
    /// Where show() puts its page.
    static constexpr char appFolder[] = "/tmp/app";

    struct Event {
        int kind;
        GOGI_OperaWindow *window;
        /// Its texts are void; the one that matters stands beside it.
        GogiOperaEventData data;
        QString text;
    };

    /// The resources are those of the box's browser unless $OPERA_DIR is set.
    WebHost();
    ~WebHost();

    GOGI_Opera *opera = nullptr;
    GOGI_Screen *screen = nullptr;
    GOGI_OperaWindow *window = nullptr;
    /// What the engine has told, the oldest first.
    QList<Event> events;
    /// Answers the engine; without it every event counts as handled.
    std::function<int(const Event &)> handler;
    /// After each flush.
    std::function<void()> flushed;

    /// Until the page has loaded; answers its GOGI_LoadStatus, or -1.
    int open(const QString &url, GOGI_OperaWindow *other = nullptr);
    /// As a local app's index.html.
    int show(const QByteArray &html);

    /// The value of an expression, which may use `await`, as text; "threw ..." when it throws.
    QString evaluate(const QString &expression, GOGI_OperaWindow *other = nullptr);
    /// Until the expression is true.
    [[nodiscard]] testing::AssertionResult waitFor(const QString &condition);

    /// Waits for an event of that kind, and takes it out of the list. Its kind is 0 when none came.
    Event take(int kind);
    int count(int kind) const;

    void press(int key, int modifiers = 0);
    /// Presses the remote's Back as a viewer would, who sees what has come of the last, and answers where it
    /// leads.
    GOGI_Back back();
    /// Premultiplied ARGB, as far as it has been flushed.
    const QImage &picture() const { return m_picture; }
    [[nodiscard]] testing::AssertionResult waitForPixel(int x, int y, QRgb pixel, int tolerance = 2);

private:
    static int notify(GOGI_Opera *, GOGI_OperaWindow *window, int kind, GogiOperaEventData *data);
    static void flush(const GOGI_Rect *rects, int count, void *self);
    void runSlice();

    _IDirectFB *m_dfb = nullptr;
    _IDirectFBSurface *m_backBuffer = nullptr;
    QImage m_picture;
    QTimer m_nextSlice;
    std::unique_ptr<QSocketNotifier> m_wakeup;
    int m_lastQuestion = 0;
    GOGI_Back m_lastBack = GOGI_BACK_STAYS;
};

} // namespace velmo::test
