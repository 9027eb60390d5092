#pragma once

#include <QObject>

namespace velmo {

/// One programme of the guide. Created by QML; holds nothing yet.
class LiveTvProgramItem : public QObject {
    Q_OBJECT

public:
    explicit LiveTvProgramItem(QObject *parent = nullptr) : QObject(parent) {}
};

} // namespace velmo
