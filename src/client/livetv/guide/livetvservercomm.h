#pragma once

#include <QNetworkReply>

namespace velmo {

class ServerWS;

/// The maker's side of the live-TV data. Owned by the Application; lives on the GUI thread.
class LiveTvServerComm : public QObject {
    Q_OBJECT

public:
    explicit LiveTvServerComm(ServerWS *ws, QObject *parent = nullptr);

    /// The guide comes from the broadcast, so there is nothing to fetch: finishLoad follows in 100 ms.
    void load();

signals:
    void finishLoad(QNetworkReply::NetworkError error);
};

} // namespace velmo
