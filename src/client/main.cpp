#include "application.h"
#include "mainwindow.h"
#include "system/messagerouting.h"
#include "system/signalhandover.h"
#include "system/systemactions.h"

#include <basekit/memoryutils.h>
#include <basekit/stacktrace.h>

#include <QThreadPool>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>

using namespace velmo;

namespace {

/// Two would write each other's settings and installs over, while only the first gets the screen and the
/// keys. The kernel lets go of the file when this process ends, however it does.
bool isAlone()
{
    const int file = open("/tmp/velmo-client.lock", O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    return flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

} // namespace

int main(int argc, char **argv)
{
    // First of all, since `server` may send SIGHUP at any moment.
    SignalHandover::install();
    StackTrace::installCrashHandler();
    routeLibraryMessages();
    if (!isAlone()) {
        std::fputs("client: the television is on, and has one already\n", stderr);
        return 1;
    }

    const bool fullScreen =
        std::none_of(argv + 1, argv + argc, [](const char *word) { return std::strstr(word, "--window"); });
    // A window belongs on the desktop, where there is one, and not on the television's plane.
    if (!fullScreen && qEnvironmentVariableIsSet("DISPLAY") && qgetenv("QT_QPA_PLATFORM") == "nexus")
        qunsetenv("QT_QPA_PLATFORM");

    Application *application = Application::create(argc, argv);
    QThreadPool::globalInstance()->setMaxThreadCount(5);
    assignThreadToCPU(0);

    if (!application->loadSkin("velmo"))
        SystemActions::endProcess(1);
    application->loadTranslation();
    application->initialize();
    if (!application->show("main.qml", fullScreen))
        SystemActions::endProcess(1);

    bool interrupted = false;
    SignalHandover::listen(application, [&](int number) {
        if (number == SIGHUP) {
            application->mainWindow()->display().restore();
        } else {
            interrupted = true;
            Application::quit();
        }
    });

    const int exitCode = Application::exec();
    if (!interrupted)
        SystemActions::endProcess(exitCode);
    delete application;
    return exitCode;
}
