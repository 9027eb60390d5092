#pragma once

#include <basekit/worker.h>

#include <QMap>
#include <QObject>
#include <QVariantMap>

namespace velmo {

class AppDesc;

/// What the screens ask about apps beyond the rows of an AppsModel: state, sizes, the catalogue's fate.
/// Created by QML.
class AppLibrary : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool loading MEMBER m_loading NOTIFY catalogueChanged)
    Q_PROPERTY(bool hasCatalogue READ hasCatalogue NOTIFY catalogueChanged)

public:
    explicit AppLibrary(QObject *parent = nullptr);

    bool hasCatalogue() const;
    /// Asks the server for the catalogue again.
    Q_INVOKABLE void refresh();

    /// Counts what each app has stored towards its size from now on; dataMeasured() follows.
    Q_INVOKABLE void measureData();

    /// The roles of an AppsModel, and: author, splash, path, downloadSize, size, installed, local, listed,
    /// outdated, hasData, configurable, hasSettings, and the progress of its install in percent, or -1.
    Q_INVOKABLE QVariantMap describe(const QString &appId) const;
    /// Of the apps that have a folder, the largest first.
    Q_INVOKABLE QStringList installedIds() const;
    /// The bytes that are `free`, that the `apps` take, and their disk's `total`.
    Q_INVOKABLE QVariantMap space() const;

signals:
    void catalogueChanged();
    void dataMeasured();

private:
    qint64 sizeOf(const AppDesc &app) const;

    bool m_loading = false;
    /// In bytes, by app id; also of apps that are gone.
    QMap<QString, qint64> m_dataSizes;
    Worker m_disk{this};
};

} // namespace velmo
