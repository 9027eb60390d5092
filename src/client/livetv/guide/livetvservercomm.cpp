#include "livetvservercomm.h"

#include <basekit/logger.h>

#include <QTimer>

namespace velmo {

LiveTvServerComm::LiveTvServerComm(ServerWS *, QObject *parent) : QObject(parent) {}

void LiveTvServerComm::load()
{
    QTimer::singleShot(100, this, [this] {
        logInfo() << "on programs info reply with no network";
        emit finishLoad(QNetworkReply::NoError);
    });
}

} // namespace velmo
