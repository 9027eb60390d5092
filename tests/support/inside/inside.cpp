/*
 * Runs the client inside the benchmark's own process and gives it tools to measure with: wall
 * time, processor time, simulated keys and a count of frames. Keys and frame counts pass through
 * Qt's event queue, so they need a running event loop, which secondsAside() provides while it
 * times work on another thread.
 */
#include "inside.h"

#include "system/messagerouting.h"
#include "view/declarativeview.h"

#include <QKeyEvent>

#include <future>

namespace velmo::test {

namespace {

Application *createApplication(char *programName)
{
    qputenv("RIZ2_HOME", "/opt/velmo");
    qputenv("DISABLE_CONSOLE_LOG", "1");
    routeLibraryMessages();

    // Static, because Qt's application classes keep referring to the argument count and list after
    // this function has returned.
    static char standalone[] = "--standalone";
    static char *arguments[] = {programName, standalone, nullptr};
    static int count = 2;
    return Application::create(count, arguments);
}

} // namespace

// Members are destroyed in reverse order, so the server goes before the application.
InsideClient::InsideClient(char *programName, const QStringList &serverOptions)
    : m_application(createApplication(programName)), m_server(serverOptions)
{
    m_application->loadSkin("velmo");
    m_application->loadTranslation();
    m_application->initialize();
    m_application->show("main.qml", true);
}

double secondsOf(const std::function<void()> &work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e9;
}

double processorSeconds()
{
    // Time that the thread spends waiting or asleep does not count.
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

double secondsAside(const std::function<void()> &work)
{
    QEventLoop loop;
    auto seconds = std::async(std::launch::async, [&] {
        const double taken = secondsOf(work);
        // Queued, so that work which ends before exec() still stops the loop; a direct quit()
        // would then be lost.
        QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
        return taken;
    });
    loop.exec();
    return seconds.get();
}

void press(Qt::Key key)
{
    // postEvent() takes ownership of the events and returns before they are handled.
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
        QCoreApplication::postEvent(Application::instance()->declarativeView(), new QKeyEvent(type, key, {}));
}

FrameCounter::FrameCounter()
{
    qApp->installEventFilter(this);
}

bool FrameCounter::eventFilter(QObject *receiver, QEvent *event)
{
    // Stays set from the first key press on.
    m_keyCame |= event->type() == QEvent::KeyPress;
    if (event->type() == QEvent::Paint && receiver == Application::instance()->declarativeView()) {
        // The filter sees the paint event before the view does. The flag is copied now, and the
        // queued call counts once the drawing is over, so a key that comes in between does not
        // make this frame an answer.
        const auto count = [this, answer = m_keyCame] {
            ++frames;
            answers += answer;
        };
        QMetaObject::invokeMethod(this, count, Qt::QueuedConnection);
    }
    // False lets the event go on to its receiver.
    return false;
}

} // namespace velmo::test
