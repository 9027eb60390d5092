#pragma once

#include <basekit/worker.h>

#include <kvtree/json.h>

#include <QNetworkReply>

#include <mutex>

namespace velmo {

/// A JSON document that belongs to the user's account, addressed by dotted keys ("time.timezone"). It is
/// loaded from and saved to a local file only; the server is never asked. Lives on the GUI thread; get(),
/// set() and save() may be called from any thread.
class ServerStoredSettings : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool dirty READ dirty)
    Q_PROPERTY(bool saving READ saving)
    Q_PROPERTY(bool loaded READ loaded)

public:
    /// With an empty path the document lives in memory only.
    explicit ServerStoredSettings(const QString &filePath, QObject *parent = nullptr);

    /// The address of the document on the server.
    virtual QString endpoint() const = 0;
    /// What log lines call the document.
    virtual QString type() const = 0;

    bool dirty() const;
    bool saving() const;
    bool loaded() const;
    /// The top-level keys with unsaved changes, in the order of their first change.
    QStringList dirtyKeys() const;

    /// Invalid, not the default, before the first load.
    QVariant get(const QString &key, const QVariant &defaultValue = {}) const;
    /// Neither saves nor emits. False before the first load, and where the key leads through a plain value.
    bool set(const QString &key, const QVariant &value);

    /// Reads the file 100 ms later and then emits finishLoad() twice. Unless forced, unsaved changes are
    /// saved instead and finishLoad() comes once. False during a save.
    bool load(bool force = false);
    /// Writes the file on a thread of its own; settingsSaved() follows, at once when nothing has changed.
    /// During another save it answers false, and saves when that one has ended.
    Q_INVOKABLE bool save();
    /// Returns when every save asked for so far has reached the file: for the moment before a reboot.
    void waitForSave();
    /// Reads the file now and emits finishLoad(). A damaged file gives false: it is put aside and the
    /// document stays as it is, or starts empty.
    Q_INVOKABLE bool loadFromLocalFile();
    /// Replaces the document. False for broken text and for a server's error answer.
    bool setRoot(const char *text);

signals:
    void finishLoad(QNetworkReply::NetworkError networkError);
    /// A load or save has brought at least one new value.
    void settingsChanged();
    /// After a failure the changes stay dirty, and a finishLoad() puts them in force all the same.
    void settingsSaved(bool status);
    /// Carries the change set, a json::Value that the object's own thread deletes.
    void doSave(void *data);

public slots:
    /// Loads anew when the server announces another version than the document's.
    void onServerNotification(const QString &action, const QString &params);

protected:
    /// Runs at each finishLoad(), before any other receiver.
    virtual void onLoadComplete(QNetworkReply::NetworkError networkError) = 0;
    /// The dotted keys whose values no log line may show.
    virtual QStringList secretKeys() const = 0;

    /// A copy of the first record of the list at that key whose member idName reads as id; else null.
    json::Value findRecord(const QString &key, const QString &idName, const QString &id) const;
    /// Changes that record in one step, which no other thread's set() comes between. False without one.
    bool editRecord(const QString &key, const QString &idName, const QString &id,
                    const std::function<void(json::Value)> &change);

private:
    void onSave(void *data);
    void startWriting();
    void finishedSave();
    void onSettingsSavedFinished(bool written);

    void saveInsteadOfLoading();
    void finishedCleanDirty(bool ok);
    void finishedLoad(bool force);
    void onSettingsLoadFinished();
    bool readLocalFile();

    QString loggableText() const;

    const QString m_filePath;
    /// How the last writing ended; only the worker touches it.
    bool m_written = false;
    bool m_loadEnding = false;

    /// Guards all below; never held while a signal is emitted.
    mutable std::recursive_mutex m_mutex;
    json::Value m_document;
    bool m_loaded = false;
    bool m_saving = false;
    bool m_saveAgain = false;
    QStringList m_dirtyKeys;
    /// Those of the dirty keys that the running save does not write.
    QStringList m_unwrittenKeys;

    Worker m_writer{this};
};

} // namespace velmo
