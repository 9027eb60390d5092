#pragma once

#include <QObject>

namespace velmo {

/// Will report how far a recording was watched. Owned by the Application; lives on the GUI thread.
class RecordingsActions : public QObject {
    Q_OBJECT

public:
    explicit RecordingsActions(QObject *parent = nullptr) : QObject(parent) {}
};

} // namespace velmo
