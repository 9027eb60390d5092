#include "application.h"

#include "network/deployment.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>

#include <QThread>

namespace velmo {

namespace {

Application *theApplication = nullptr;

} // namespace

Application *Application::create(int &argc, char **argv)
{
    return new Application(argc, argv);
}

Application *Application::instance()
{
    return theApplication;
}

Application::Application(int &argc, char **argv) : QApplication(argc, argv)
{
    theApplication = this;
    setOrganizationName("Velmo");
    setApplicationName("Velmo");
    setApplicationVersion("2.4.0.8650");

    if (!qEnvironmentVariableIsSet("DISABLE_CONSOLE_LOG"))
        Logger::instance()->addDestination(LogDestinationFactory::MakeDebugOutputDestination());
    Logger::instance()->addDestination(LogDestinationFactory::MakeSyslogDestination());
    logInfo() << "Starting" << applicationName() << "version" << applicationVersion();

    m_directories = Directories::prepare(applicationDirPath()).value();
    Deployment::load(appDirectory());
    setOrganizationDomain(Deployment::current().organizationDomain);

    m_managers.localSettings = new LocalSettings(userDirectory());

    m_managers.webSocketThread = new QThread;
    m_managers.webSocketThread->start();
}

Application::~Application()
{
    deleteManagers();
    m_managers.webSocketThread->quit();
    m_managers.webSocketThread->wait();
    delete m_managers.webSocketThread;
    theApplication = nullptr;
}

void Application::initialize()
{
    createManagers();
}

QQmlEngine *Application::declarativeEngine() const
{
    return nullptr;
}

QNetworkAccessManager *Application::networkAccessManager() const
{
    return nullptr;
}

bool Application::isGuiThread() const
{
    return QThread::currentThread() == thread();
}

bool Application::initiateUpgrade()
{
    return false;
}

} // namespace velmo
