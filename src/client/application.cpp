/*
 * Starts the program, keeps its managers and puts the QML scene on the screen. The constructor
 * brings up the platform, logging, folders and settings; after it come loadSkin(),
 * loadTranslation(), initialize() and show(). Later steps use what earlier ones left in m_managers
 * and m_skinDirectory. show() has loadQml() build the view and hand the managers to QML, then puts
 * that view into the main window.
 */
#include "application.h"

#include "device/deployment.h"
#include "http/networkaccessmanagerfactory.h"
#include "livetv/guide/livetvdatabase.h"
#include "mainwindow.h"
#include "qmlruntime.h"
#include "settings/localsettings.h"
#include "system/systemactions.h"
#include "view/apptranslator.h"
#include "view/declarativeview.h"
#include "view/pictureprovider.h"
#include "view/texturepackimageprovider.h"

#include <basekit/filenamecodec.h>
#include <basekit/logger.h>
#include <nexus/os.h>
#include <securestore/drm.h>
#include <texturefile/texturepackfilereader.h>

#include <QDir>
#include <QQmlContext>
#include <QQmlEngine>
#include <QQmlPropertyMap>
#include <QThread>
#include <QTime>

#include <cstdlib>

namespace velmo {

namespace {

Application *theApplication = nullptr;

} // namespace

// argc is a reference since QApplication goes on using it and argv for as long as it lives.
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
    // First, so that whatever the constructor calls can already use instance().
    theApplication = this;
    FileNameCodec::install();
    B_Os_Init();
    DRM_CustomPrivate_Init(nullptr);
    setOrganizationName("Velmo");
    setApplicationName("Velmo");
    setApplicationVersion("2.4.0.8650");
    // Has to be set before the first QQuickWindow is made.
    QQuickWindow::setSceneGraphBackend(QSGRendererInterface::Software);

    // Being set is enough: an empty value or 0 silences the console too.
    if (!qEnvironmentVariableIsSet("DISABLE_CONSOLE_LOG"))
        Logger::instance()->addDestination(LogDestinationFactory::MakeDebugOutputDestination());
    Logger::instance()->addDestination(LogDestinationFactory::MakeSyslogDestination());
    logInfo() << "Starting" << applicationName() << "version" << applicationVersion();
    srandom(uint(QTime::currentTime().msec()));

    const std::optional<Directories> directories = Directories::prepare(applicationDirPath());
    if (!directories)
        SystemActions::endProcess(1);
    // Relies on endProcess() not returning when there is no value.
    m_directories = *directories;
    Deployment::load(appDirectory());
    setOrganizationDomain(Deployment::current().organizationDomain);

    m_managers.localSettings = std::make_unique<LocalSettings>(userDirectory());
    LocalSettings *settings = localSettings();
    if (!settings->userName().isEmpty()) {
        logInfo() << "The settings will be reset, since they belong to the user" << settings->userName();
        // localSettings is the only manager made so far, so the reset has to do without the
        // others.
        factoryReset();
    }
    settings->setWsUrl({});
    SystemActions::setLogLevel();
    // The signal tells of later changes only, hence the direct call before it.
    connect(settings, &LocalSettings::logLevelChanged, this, SystemActions::setLogLevel);

    m_managers.webSocketThread = std::make_unique<QThread>();
    m_managers.webSocketThread->start();
}

Application::~Application()
{
    DRM_CustomPrivate_UnInit();
    B_Os_Uninit();
    deleteManagers();
    // Last, so that managers can still reach instance() while they are deleted.
    theApplication = nullptr;
}

bool Application::loadSkin(const QString &name)
{
    logInfo() << "Loading skin:" << name;
    // Kept even when the folder is missing; the settings learn only of one that exists.
    m_skinDirectory = appDirectory() + "/skin/" + name;
    if (!QDir(m_skinDirectory).exists()) {
        logError() << "Skin" << name << "does not exist (searched for" << m_skinDirectory << ")";
        return false;
    }
    localSettings()->setSkinDirectory(m_skinDirectory);
    return true;
}

void Application::loadTranslation()
{
    m_managers.appTranslator = std::make_unique<AppTranslator>(this);
    appTranslator()->setApplicationTranslation();
}

void Application::initialize()
{
    // Started first, so upTime() includes the creation of the managers.
    m_sinceInitialize.start();
    createManagers();
}

bool Application::show(const QString &qmlFile, bool fullScreen)
{
    // So that the scene finds the display's state known, and its first picture has the right size.
    mainWindow()->display().waitUntilIdle(std::chrono::milliseconds(250));
    mainWindow()->leaveInterruptedTrial();

    logInfo() << "Loading qml:" << qmlFile;
    DeclarativeView *view = loadQml(skinDirectory() + "/windows/" + qmlFile, fullScreen);
    // Null means that the texture pack did not open; a view whose QML has errors is still
    // returned.
    if (!view) {
        logError() << "Could not load qml file:" << qmlFile;
        return false;
    }
    mainWindow()->setFullScreen(fullScreen);
    mainWindow()->setCentralWidget(view);
    connect(mainWindow(), &MainWindow::displayChanged, view, &DeclarativeView::setTransformFromResolution);
    // Once by hand, as the signal comes only with the next change, and before the window is shown,
    // so the first picture already has its transform.
    view->setTransformFromResolution();
    mainWindow()->show();
    return true;
}

// Builds the view anew, which deletes an earlier one. setSource() comes last because it loads the
// scene at once, and the scene may then use the network factory, the managers, the image providers
// and the import paths.
DeclarativeView *Application::loadQml(const QString &path, bool fullScreen)
{
    m_managers.declarativeView = std::make_unique<DeclarativeView>(nullptr, fullScreen);
    DeclarativeView *view = declarativeView();
    QQmlEngine *engine = view->engine();
    engine->setNetworkAccessManagerFactory(networkAccessManagerFactory());
    // Queued, since the scene may ask before the event loop runs.
    connect(engine, &QQmlEngine::quit, this, &Application::quit, Qt::QueuedConnection);

    registerQmlTypes();
    // A child of the view, since a context property does not own its object.
    auto *contextMap = new QQmlPropertyMap(view);
    publishManagers(m_managers, *contextMap);
    view->rootContext()->setContextProperty(qmlRuntimeName, contextMap);

    m_managers.texturePackFileReader = std::make_unique<TexturePackFileReader>();
    if (!texturePackFileReader()->open(skinDirectory() + "/graphics/Textures.xbt")) {
        logError() << "Cannot open texture file";
        return nullptr;
    }
    // The engine owns its providers, but the reader stays with m_managers and must live as long as
    // the provider uses it. AppDesc puts the name "texture" into its image sources, so the two
    // have to agree.
    engine->addImageProvider("texture", new TexturePackImageProvider(texturePackFileReader()));
    engine->addImageProvider("picture", new PictureProvider(*networkAccessManagerFactory()));
    engine->addImportPath(skinDirectory() + "/imports");
    // addImportPath() puts a path in front, so this folder is searched before the imports.
    engine->addImportPath(skinDirectory() + "/windows");
    view->setSource(QUrl::fromLocalFile(path));
    return view;
}

// An exception must not travel through Qt's event loop. The event counts as handled, and anything
// not derived from std::exception still passes through.
bool Application::notify(QObject *receiver, QEvent *event)
{
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception &exception) {
        logError() << "Exception thrown:" << exception.what();
        return true;
    }
}

LiveTvDatabase *Application::liveTvModel() const
{
    return LiveTvDatabase::instance();
}

QQmlEngine *Application::declarativeEngine() const
{
    return declarativeView() ? declarativeView()->engine() : nullptr;
}

QNetworkAccessManager *Application::networkAccessManager() const
{
    return declarativeView() ? declarativeEngine()->networkAccessManager() : nullptr;
}

bool Application::isGuiThread() const
{
    // The application object belongs to the thread that constructed it.
    return QThread::currentThread() == thread();
}

} // namespace velmo

#include "moc_application.cpp"
