#pragma once

#include "application.h"
#include "maker/pushconnector.h"

#include <QNetworkReply>
#include <QTimer>

namespace velmo {

/// Makes ready what comes from the maker's service, up to the stage that the interface asks for: the push
/// channel (1), the device settings (2), and the apps, the user profile and the live-TV data (3). A stage
/// that fails is tried again, as is the current one when the network comes or goes.
/// Owned by the Application; lives on the GUI thread.
class StagedLoader : public QObject {
    Q_OBJECT

public:
    explicit StagedLoader(Application &application);

    /// Begins in a second; a later call in that time takes its place.
    void load(int stage);
    /// The outcome that was reported last.
    bool isLoaded() const { return m_networkResourcesLoaded; }

signals:
    void complete(bool success);

private:
    /// Something that loads in the background. Its finishLoad counts only while it is awaited.
    struct Source {
        bool awaited = false;
        bool loading = false;
        bool loaded = false;

        /// False when it is loading already.
        bool begin();
        /// False when nobody waited for it.
        bool finish(bool success);
    };

    void networkStateChangedSlot(int state);
    void networkResourcesTimeoutHandler();
    void connectToWebSocket();
    void onWebSocketConnected();
    void loadDeviceSetting();
    void finishedDeviceSettingsLoad(QNetworkReply::NetworkError error);
    void loadStageThree();
    void finishedLoad(Source &source, QNetworkReply::NetworkError error, const char *errorLine);
    void checkLoadComplete();
    void report(bool success);

    Application &m_application;
    PushConnector m_connector;
    int m_networkResourcesStage = Application::StageZero;
    QTimer m_networkResourcesTimer{this};
    bool m_networkResourcesLoaded = false;
    bool m_rebootCauseReported = false;
    Source m_deviceSettings;
    Source m_userProfile;
    Source m_apps;
    Source m_liveTv;
};

} // namespace velmo
