#pragma once

#include <QObject>

namespace velmo {

/// One channel of the channel list. Created by QML; holds nothing yet.
class LiveTvChannelItem : public QObject {
    Q_OBJECT

public:
    explicit LiveTvChannelItem(QObject *parent = nullptr) : QObject(parent) {}
};

} // namespace velmo
