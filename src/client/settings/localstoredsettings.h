#pragma once

#include <QObject>
#include <QVariantMap>

namespace velmo {

/// A dictionary in one JSON file, in which an app keeps its values between runs. It is read when it is
/// made and written when it is destroyed. GUI thread only.
class LocalStoredSettings : public QObject {
    Q_OBJECT

public:
    explicit LocalStoredSettings(const QString &filePath, QObject *parent = nullptr);
    ~LocalStoredSettings() override;

    /// A missing file is an empty store. A damaged one is too, but gives false.
    bool load();
    /// A file that failed to load is put aside first.
    bool save();
    /// Deletes the file and all values.
    bool reset();

    bool exists(const QString &key) const { return m_values.contains(key); }
    /// Inserts a missing key, with a null value.
    QVariant &operator[](const QString &key) { return m_values[key]; }

private:
    const QString m_filePath;
    QVariantMap m_values;
    bool m_loadFailed = false;
};

} // namespace velmo
