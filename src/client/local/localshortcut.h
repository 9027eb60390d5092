#pragma once

#include <QObject>

namespace velmo {

/// A folder that the user has pinned, or the fixed entry for the list of sources. Owned by LocalMedia; GUI
/// thread only.
class LocalShortcut : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)
    Q_PROPERTY(QString url READ url WRITE setUrl NOTIFY urlChanged)
    Q_PROPERTY(QString path READ path WRITE setPath NOTIFY pathChanged)
    Q_PROPERTY(QString type READ type CONSTANT)

public:
    explicit LocalShortcut(QObject *parent = nullptr) : QObject(parent) {}
    LocalShortcut(const QString &name, const QString &path, const QString &url, QObject *parent = nullptr);

    QString name() const { return m_name; }
    void setName(const QString &name);
    /// The folder's virtual URL.
    QString url() const { return m_url; }
    void setUrl(const QString &url);
    QString path() const { return m_path; }
    void setPath(const QString &path);

    QString type() const { return m_isSources ? "sources" : "shortcut"; }
    bool isSources() const { return m_isSources; }
    void markAsSources() { m_isSources = true; }

signals:
    void nameChanged();
    void urlChanged();
    void pathChanged();

private:
    QString m_name;
    QString m_url;
    QString m_path;
    bool m_isSources = false;
};

} // namespace velmo
