#pragma once

#include <QObject>
#include <QUrl>

namespace velmo {

/// One recording. An object for QML, and a value everywhere else: a copy has the data but no parent.
class RecordingItem : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QUrl trickplayUrl READ trickplayUrl CONSTANT)

public:
    explicit RecordingItem(QObject *parent = nullptr) : QObject(parent) {}
    RecordingItem(const RecordingItem &) : QObject() {}

    QString title() const { return {}; }
    QUrl trickplayUrl() const { return {}; }
};

} // namespace velmo

Q_DECLARE_METATYPE(velmo::RecordingItem)
