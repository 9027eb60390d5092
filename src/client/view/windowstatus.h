#pragma once

#include <QObject>

namespace velmo {

/// Names for QML the phases of a window of the interface.
class WindowStatus : public QObject {
    Q_OBJECT

public:
    enum Status { Inactive, Activating, Active, Deactivating };
    Q_ENUM(Status)
};

/// Names for QML the phases of a dialog.
class DialogStatus : public QObject {
    Q_OBJECT

public:
    enum Status { Opening, Open, Closing, Closed };
    Q_ENUM(Status)
};

} // namespace velmo
