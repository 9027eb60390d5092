#pragma once

#include <QObject>
#include <QQmlNetworkAccessManagerFactory>

namespace velmo {

/// Makes the managers through which every HTTP request of the program goes, each with a cookie jar and a
/// disk cache of its own. It holds no data; any thread may ask for a manager and then owns it.
class NetworkAccessManagerFactory : public QObject, public QQmlNetworkAccessManagerFactory {
    Q_OBJECT

public:
    QNetworkAccessManager *create(QObject *parent) override;
};

} // namespace velmo
