#pragma once

#include <QObject>
#include <QVariantMap>

namespace velmo {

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

    /// The roles of an AppsModel, and: author, splash, path, downloadSize, size, installed, local, listed,
    /// outdated, hasData, configurable, hasSettings, and the progress of its install in percent, or -1.
    Q_INVOKABLE QVariantMap describe(const QString &appId) const;
    /// Of the apps that have a folder, the largest first.
    Q_INVOKABLE QStringList installedIds() const;
    /// The bytes that are `free`, that the `apps` take, and their disk's `total`.
    Q_INVOKABLE QVariantMap space() const;

signals:
    void catalogueChanged();

private:
    bool m_loading = false;
};

} // namespace velmo
