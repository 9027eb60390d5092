#pragma once

#include <QObject>
#include <QVariantMap>

namespace velmo {

/// The installed apps, of which there are none yet. Owned by the Application; lives on the GUI thread.
class AppManager : public QObject {
    Q_OBJECT

public:
    explicit AppManager(QObject *parent = nullptr) : QObject(parent) {}

    /// Called when the catalogue has been loaded.
    void init() {}
    Q_INVOKABLE void runApp(const QString &appId, const QVariantMap &params = {});
    /// Whether that many bytes are free on the file system of the apps.
    bool freeRequiredSize(qint64 size);
};

} // namespace velmo
