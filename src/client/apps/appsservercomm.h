#pragma once

#include <QNetworkReply>

namespace velmo {

/// Asks the maker's application server for the catalogue of apps, whose entries nobody reads yet.
/// Owned by the Application; lives on the GUI thread.
class AppsServerComm : public QObject {
    Q_OBJECT

public:
    explicit AppsServerComm(QObject *parent = nullptr) : QObject(parent) {}

    void load();

signals:
    void finishLoad(QNetworkReply::NetworkError error);

private:
    void await(QNetworkReply *reply);
    void onAppsListReply(QNetworkReply *reply);
};

} // namespace velmo
