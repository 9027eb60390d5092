#pragma once

#include <QVariant>

#include <memory>

namespace velmo {

class LocalStoredSettings;
class Worker;

/// The settings of the QML app that was last made current; they are written when another takes its place.
/// Without a current app nothing is found and nothing succeeds. Part of the AppManager; GUI thread only.
class AppsSettings {
public:
    AppsSettings();
    ~AppsSettings();

    /// Where the browser keeps what the pages of a web app store.
    static QString webFolder(const QString &appId);
    /// Whether the app has saved anything.
    static bool hasValues(const QString &appId);

    /// False, with the current app unchanged, when the app's folder can't be made.
    bool setCurrApp(const QString &appId);
    QVariant get(const QString &key);
    bool set(const QString &key, const QVariant &value);
    bool save();
    bool reset();

    /// Removes all that the app has stored, whether it is current or not.
    bool erase(const QString &appId, Worker &disk);

private:
    QString m_appId;
    std::unique_ptr<LocalStoredSettings> m_store;
};

} // namespace velmo
