#pragma once

#include "appdescriptor.h"

#include <basekit/worker.h>

#include <QNetworkReply>
#include <QTimer>

namespace velmo {

/// The catalogue of apps, as the maker's application server last gave it; it asks again every twelve hours.
/// Owned by the Application; lives on the GUI thread.
class AppsServerComm : public QObject {
    Q_OBJECT

public:
    explicit AppsServerComm(QObject *parent = nullptr);

    void load();
    /// Whether a whole catalogue has ever been read.
    bool isServerAppsReady() const { return m_serverAppsReady; }
    const AppMap &serverApps() const { return m_serverApps; }
    /// Null for an app that the catalogue lacks.
    AppPointer getServerAppDesc(const QString &id) const { return m_serverApps.value(id); }

public slots:
    void updateServersAppList() { load(); }

signals:
    /// An answer that can't be read is no error here: asking again would not help.
    void finishLoad(QNetworkReply::NetworkError error);

private:
    void await(QNetworkReply *reply);
    void onAppsListReply(QNetworkReply *reply);
    struct Catalogue;
    static Catalogue readCatalogue(const QByteArray &body, const QString &language);
    void take(const Catalogue &catalogue);

    AppMap m_serverApps;
    bool m_serverAppsReady = false;
    QTimer m_refreshTimer{this};
    Worker m_reader{this};
};

} // namespace velmo
