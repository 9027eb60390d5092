/*
 * Carries out reboots, resets and the end of the process, and turns the server's "system:"
 * messages into such actions. What must outlast the process is left in small files: a reboot
 * writes its cause, which reportLastRebootCause() reads and removes at a later start, and the
 * upgrade and the factory reset leave markers. The ways out shown here pass through
 * finishWriting() first, apart from a restart that is left to the Application. Log levels go
 * through one table that links the server's names, the stored setting and both loggers.
 */
#include "systemactions.h"

#include "maker/statsmanager.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <basekit/stacktrace.h>
#include <basekit/worker.h>
#include <kvtree/json.h>
#include <tessar/zuvadar.h>

#include <QFile>
#include <QMetaEnum>

#include <cstdio>
#include <cstdlib>
#include <optional>
#include <sys/wait.h>

namespace velmo::SystemActions {

namespace {

constexpr char rebootCauseFile[] = "/.velmo/last_reboot";
constexpr char factoryRestoreMarker[] = "/tmp/.factoryrestore";
constexpr char upgradeMarker[] = "/data/.upgrade";
// Recovery and upgrade share this command; the upgrade adds its marker file, and the two leave
// different reboot causes.
constexpr char setBootMode[] = "/bin/bootmode -u 2";

// One level in its four forms. The two loggers count differently: in the cloud library's scale the
// more talkative level has the lower number, so debug is 1 and none is 4.
struct LogLevel {
    const char *name;
    LocalSettings::LOG_LEVEL_SETTINGS_TYPE setting;
    LOG_LEVEL_TYPE logger;
    int cloudLibrary;
};

/// The last row also serves every unknown setting.
constexpr LogLevel logLevels[] = {
    {"none", LocalSettings::LOG_LEVEL_SETTING_NONE, LOG_LEVEL_WARNING, 4},
    {"info", LocalSettings::LOG_LEVEL_SETTING_INFO, LOG_LEVEL_INFO, 2},
    {"debug", LocalSettings::LOG_LEVEL_SETTING_DEBUG, LOG_LEVEL_DEBUG, 1},
};

/// The command's exit status, or -1 when it did not exit.
int shell(const char *command)
{
    // system() returns a wait status and not the exit code: on Linux an exit with 2 arrives as 512
    // and has to be unpacked.
    const int status = std::system(command);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

// With no content this makes an empty marker, since writing 0 bytes matches a size of 0. The flush
// is part of the result because QFile buffers: a full disk would otherwise show up after the
// answer was given.
bool writeFile(const QString &path, const QByteArray &content = {})
{
    QFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(content) == content.size() && file.flush();
}

/// The interface saves its settings just before it asks for the end. Other work gets a moment.
void finishWriting()
{
    const Application *application = Application::instance();
    if (application->localSettings())
        application->localSettings()->waitForSave();
    if (application->deviceSettings())
        application->deviceSettings()->waitForSave();
    Worker::waitUntilAllIdle(std::chrono::seconds(1));
}

// Nothing means that the text was no valid JSON, which is already logged; the callers decide
// whether to go on without parameters.
std::optional<json::Value> parse(const QString &parameters)
{
    json::Value value;
    if (json::Reader().parse(parameters, value))
        return value;
    logError() << "void velmo::Application::onServerNotificationSystem(QString, QString)"
               << "Error parsing websocket message:" << parameters;
    return {};
}

// Stores the level but doesn't apply it; setLogLevel() brings the loggers into line with the
// setting. The name must match exactly, and an unknown one leaves the setting as it was.
void storeLogLevel(const QString &name)
{
    logInfo() << "set_log_level to" << name;
    for (const LogLevel &level : logLevels) {
        if (name == level.name) {
            LocalSettings *settings = Application::instance()->localSettings();
            settings->setLogLevel(level.setting);
            settings->save();
            return;
        }
    }
    logError() << "unknown level" << name;
}

// Blocks until the script has ended, which is why the message handler runs it on a worker.
void sendLogs()
{
    StackTrace::createStacktraceFile();
    shell("su - support -c \"/opt/local/bin/collect_logs\"");
}

} // namespace

// The order matters: a forced reboot skips the orderly shutdown, so the cause and the settings
// must be written, and then synced to the disk, before it. A cause that can't be written costs the
// hint but doesn't stop the reboot.
void rebootHost(Application::RebootCause cause)
{
    logInfo() << "REBOOT REQUESTED (" << int(cause) << ")";
    if (!writeFile(rebootCauseFile, QByteArray::number(cause)))
        logWarning() << "Failed opening Reboot Cause hint file.";
    finishWriting();
    shell("sync");
    shell("reboot -f");
}

void bootToRecovery()
{
    const int status = shell(setBootMode);
    logInfo() << "bootmode rc" << status;
    rebootHost(Application::RecoveryRequest);
    logWarning() << "booting to recovery console";
}

bool initiateUpgrade()
{
    const int status = shell(setBootMode);
    logError() << "bootmode rc" << status;
    // Written before rebootHost(), whose sync brings the marker to the disk as well.
    if (!writeFile(upgradeMarker)) {
        logError() << "unable to create /data/.upgrade";
        return false;
    }
    rebootHost(Application::UpgradeRequest);
    return true;
}

void factoryReset()
{
    writeFile(factoryRestoreMarker);
    endProcess(0);
}

void endProcess(int exitCode)
{
    finishWriting();
    // _Exit() doesn't flush the C streams, so it is done here. The logger closes last, so that the
    // work awaited above can still log.
    std::fflush(nullptr);
    Logger::instance()->closeDestinations();
    std::_Exit(exitCode);
}

void reportLastRebootCause()
{
    QFile file(rebootCauseFile);
    if (!file.open(QIODevice::ReadOnly))
        return;
    // Takes the first word of at most 64 bytes: "3\n" gives 3, while an empty file or a word that
    // is no number gives 0.
    const int cause = file.read(64).simplified().split(' ').first().toInt();
    // Removed at once, so that a later start without a requested reboot doesn't report this cause
    // again.
    file.remove();

    // A number outside the enumeration has no key and is reported as the number itself.
    const char *name = QMetaEnum::fromType<Application::RebootCause>().valueToKey(cause);
    const QString text = name ? QString(name) : QString::number(cause);
    logInfo() << "cause of the last reboot:" << text;
    Application::instance()->statsManager()->reportEvent("host_reboot", {{"cause", text}});
}

void setLogLevel()
{
    const int setting = Application::instance()->localSettings()->logLevel();
    // The search leaves out the last row, so a miss yields the pointer to that row and the result
    // can always be dereferenced. An unknown setting thus logs at debug level.
    const LogLevel *level = std::find_if(std::begin(logLevels), std::end(logLevels) - 1,
                                         [setting](const LogLevel &row) { return row.setting == setting; });
    Logger::instance()->setLoggingLevel(level->logger);
    // Before the library has started, a call reaches just the program's own logger; the library
    // gets its level from a call made afterwards.
    if (ZuvadAR_IsStarted())
        ZuvadAR_SetLogLevel(level->cloudLibrary);
}

void onServerNotificationSystem(const QString &action, const QString &parameters)
{
    logInfo() << "got websocket message with action" << action << "and params" << parameters;
    Application *application = Application::instance();
    if (action == "system:restart") {
        // Unreadable parameters become an empty JSON value, so the request still goes out.
        emit application->rebootRequest(parse(parameters).value_or(json::Value()).get("message").asQString());
    } else if (action == "system:hard_restart") {
        rebootHost(Application::RemoteRequest);
    } else if (action == "system:factory_reset") {
        writeFile(factoryRestoreMarker);
        application->restart();
    } else if (action == "system:send_logs") {
        // Static, so that the worker outlives this call; it is made on the first request.
        static Worker logSender;
        logSender.run(sendLogs);
    } else if (action == "system:set_log_level") {
        if (const auto value = parse(parameters))
            storeLogLevel(value->get("log_level").asQString());
    }
}

} // namespace velmo::SystemActions
