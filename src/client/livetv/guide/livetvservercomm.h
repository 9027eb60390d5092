#pragma once

#include <basekit/worker.h>

#include <QNetworkReply>

namespace velmo {

class LiveTvDatabase;
class ServerWS;

/// Tells the models when the guide database has new rows, and is the maker's side of the guide. Owned by the
/// Application; lives on the GUI thread.
class LiveTvServerComm : public QObject {
    Q_OBJECT
    Q_PROPERTY(int status READ status WRITE setStatus NOTIFY statusChanged)

public:
    enum Status { NothingStored, Ready, StoreFailed };

    explicit LiveTvServerComm(ServerWS *ws, QObject *parent = nullptr);

    /// The guide comes from the broadcast, so it is always ready.
    int status() const { return Ready; }
    /// There is nothing to fetch: finishLoad follows in 100 ms.
    Q_INVOKABLE void load();
    /// Any thread may call, once its rows are stored.
    void sendNewDataSignal() { emit newData(); }

    /// Makes the image of a database file the guide, on another thread; finishLoad and newData follow when
    /// it has worked.
    void store(const QByteArray &image, const QDateTime &lastModified);
    /// The work of store(). False leaves the guide as it was.
    static bool storeProgramsListing(LiveTvDatabase *database, const QByteArray &image,
                                     const QDateTime &lastModified);
    /// From ISO 8601.
    static QDateTime durationToDateTime(const QString &text);

signals:
    void finishLoad(QNetworkReply::NetworkError error);
    void newData();
    void statusChanged();

private:
    bool onProgramsInfoReply();
    void onFutureStoreFinished(bool stored);
    void onServerNotification(const QString &action, const QString &params);
    void setStatus(int status);

    LiveTvDatabase *m_database;
    int m_status = NothingStored;
    Worker m_storer{this};
};

} // namespace velmo
