// velmo-browser shows one web page or web app on the whole screen. `client` starts it, and steers it
// through the control channel.

#include "ipc.h"

#include <host/host.h>
#include <host/log.h>

#include <malloc.h>
#include <unistd.h>

namespace velmo::browser {

void writeLog(LogKind kind, const LogSite &site, const std::string &text)
{
    const bool isError = kind == LogKind::Error;
    FILE *output = isError ? stderr : stdout;
    std::fprintf(output, "%s %s %d %s %s\n", site.file, site.function, site.line, isError ? "ERR" : "DBG",
                 text.c_str());
    std::fflush(output);
}

namespace {

class AppHost : public Host {
public:
    AppHost() { m_settings.start_url = "opera:blank"; }

private:
    void configure(int argc, char **argv) override
    {
        parse_arguments(m_settings, argc, argv, "hu:p:c:td:s:e:", stdout);
        if (!m_channel.CreateIPC(m_settings.controlPath, m_settings.peerPath, getppid()))
            FAIL_START(1, "Error initializing IPC; aborting.");
        applyScreenSettings(m_settings);
        applyMainWindowSetting(m_settings);
    }

    void createWindows() override
    {
        if (m_settings.show_opera_window)
            createMainWindow({0, 0, m_screen->width, m_screen->height});
    }

    void tearDown() override { m_channel.ShutdownIPC(); }

    std::vector<int> inputDescriptors() const override
    {
        return m_operaWindow ? std::vector{m_channel.descriptor()} : std::vector<int>();
    }

    void serveInput() override
    {
        if (m_operaWindow && !m_channel.ProcessIpcMessages(m_operaWindow))
            quit_callback();
    }

    int mainWindowNotification(int event, GogiOperaEventData &data) override;
    int opera_notification(GOGI_OperaWindow *window, int event, GogiOperaEventData &data) override;
    void reportFirstLoad(int status);

    ControlChannel m_channel;
    bool m_initialLoadComplete = false;
};

int AppHost::mainWindowNotification(int event, GogiOperaEventData &data)
{
    switch (event) {
    // Apps show no dialogs, but their scripts stand still until they have an answer.
    case GOGI_EVENT_DIALOG:
        LOG_NOTE("async dialog event");
        data.dialog.callback(data.dialog.id, GOGI_DIALOG_CANCEL, nullptr, nullptr);
        return GOGI_OK;
    case GOGI_EVENT_AUTHENTICATION:
        LOG_NOTE("authentication event");
        data.authentication.callback(data.authentication.context, GOGI_DIALOG_CANCEL, nullptr, nullptr);
        return GOGI_OK;
    case GOGI_EVENT_LOADING_STARTED:
        LOG_NOTE("loading start event");
        break;
    case GOGI_EVENT_LOADING_FINISHED:
        LOG_NOTE("loading finished event");
        reportFirstLoad(data.loadStatus);
        break;
    case GOGI_EVENT_URL_CHANGED:
        LOG_NOTE("loading url changed event");
        return GOGI_OK;
    case GOGI_EVENT_BACK:
        m_channel.reportBack(data.back == GOGI_BACK_WARNS);
        break;
    case GOGI_EVENT_STATUS_TEXT:
    case GOGI_EVENT_ICON_CHANGED:
    case GOGI_EVENT_HISTORY:
        return GOGI_OK;
    case GOGI_EVENT_PLATFORM_MESSAGE:
        const std::string message = textOf(data.text);
        LOG_NOTE("platform message %.200s\n", message.c_str());
        if (message == "exit_to_velmo_menu" || message == "exit_to_application_menu") {
            LOG_NOTE("exiting on site request\n");
            quit_callback();
        }
        return 1;
    }
    return Host::mainWindowNotification(event, data);
}

int AppHost::opera_notification(GOGI_OperaWindow *window, int event, GogiOperaEventData &data)
{
    switch (event) {
    case GOGI_EVENT_PROTOCOL_REQUEST:
        LOG_NOTE("loading start event");
        return GOGI_NOT_HANDLED;
    case GOGI_EVENT_WINDOW_CLOSED:
        LOG_NOTE("window closed event");
        return GOGI_OK;
    case GOGI_EVENT_HIGHLIGHTED:
    case GOGI_EVENT_CANCEL_DIALOG:
    case GOGI_EVENT_NAVIGATION_LEFT:
    case GOGI_EVENT_SUBSCRIBE_FEED:
    case GOGI_EVENT_SHOW_FEEDS:
        return GOGI_OK;
    default:
        return Host::opera_notification(window, event, data);
    }
}

void AppHost::reportFirstLoad(int status)
{
    if (m_initialLoadComplete)
        return;
    if (status != GOGI_LOAD_DONE && status != GOGI_LOAD_NO_PAGE && status != GOGI_LOAD_FAILED) {
        LOG_ERROR("unhandled loading state %d", status);
        return;
    }
    m_initialLoadComplete = true;
    m_channel.reportLoadComplete(status != GOGI_LOAD_FAILED);
}

} // namespace

} // namespace velmo::browser

int main(int argc, char **argv)
{
    // Else each film's threads would leave heaps of their own behind.
    mallopt(M_ARENA_MAX, 2);
    const int status = velmo::browser::AppHost().main(argc, argv);
    velmo::browser::endProcess(status);
}
