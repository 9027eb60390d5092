#include "application.h"
#include "mainwindow.h"
#include "system/messagerouting.h"
#include "system/signalhandover.h"
#include "system/systemactions.h"

#include <basekit/memoryutils.h>
#include <basekit/stacktrace.h>

#include <QThreadPool>

#include <algorithm>
#include <csignal>
#include <cstring>

using namespace velmo;

int main(int argc, char **argv)
{
    // First of all, since `server` may send SIGHUP at any moment.
    SignalHandover::install();
    StackTrace::installCrashHandler();
    routeLibraryMessages();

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
