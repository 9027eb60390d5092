#pragma once

#include <QObject>

class QNetworkReply;

namespace velmo {

namespace json {
class Value;
}
class LiveTV;

/// Between live TV and the maker's server: carries the controller's reports there, and turns the server's
/// messages into requests to tune and to record. Owned by the Application; lives on the GUI thread.
class LiveTvActions : public QObject {
    Q_OBJECT

public:
    explicit LiveTvActions(LiveTV *liveTv);

    /// Takes over a request for what the tuners showed and recorded last, and restores that from its answer.
    /// Without a usable one they go to the last channel.
    void awaitTunersStatus(QNetworkReply *reply);

private:
    void onTunerState(int tunerId, uint freq, bool lock);
    void onEndRecording(const QString &recordingId, int endTime);
    void onServerLiveTV(const QString &action, const QString &params);
    void onServerRecording(const QString &action, const QString &params);
    void record(const json::Value &params);

    void onServerTunersUpdateReply(QNetworkReply *reply);
    bool restoreTuners(QNetworkReply &reply);
    void restoreTuner(int id, const json::Value &status, int shownId);
    void tuneDefaults();

    LiveTV *m_liveTv;
};

} // namespace velmo
