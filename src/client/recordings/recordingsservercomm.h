#pragma once

#include "recordingitem.h"

#include <QNetworkReply>

namespace velmo {

class RecordingsModel;
class ServerWS;

/// Knows every list of recordings: reloads them when the server announces a change, and finds a recording in
/// whichever holds it. Owned by the Application; lives on the GUI thread.
class RecordingsServerComm : public QObject {
    Q_OBJECT
    Q_PROPERTY(int status READ status WRITE setStatus NOTIFY statusChanged)

public:
    explicit RecordingsServerComm(ServerWS *ws, QObject *parent = nullptr);

    void registerRecordingsModel(RecordingsModel *model);
    void unregisterRecordingsModel(RecordingsModel *model);

    /// From the oldest list that holds it; an empty item when none does.
    RecordingItem findByRecordingId(const QString &recordingId) const;
    /// The same as an object that the caller owns.
    Q_INVOKABLE QObject *findByRecordingId_NEW(const QString &recordingId) const;

    void load();
    Q_INVOKABLE void reload();
    /// Only the announcement of a higher version reloads the lists.
    Q_INVOKABLE void setVersion(double version) { m_version = version; }

signals:
    void finishLoad(QNetworkReply::NetworkError error);
    /// The last of the lists that were loading has finished.
    void newData();
    void statusChanged();
    void serverNotifiedRecordingsChanged();

private:
    void onServerNotification(const QString &action, const QString &params);
    void onModelLoadDataStart();
    void onModelLoadDataFinish(bool success);
    int loadingCount() const;
    int status() const { return m_status; }
    void setStatus(int status);

    QList<RecordingsModel *> m_models;
    int m_status = 0;
    double m_version = 0;
};

} // namespace velmo
