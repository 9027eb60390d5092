#pragma once

#include <QObject>

namespace velmo {

/// The channel list, which is always empty as yet. Owned by the Application; lives on the GUI thread.
class LiveTvChannelsData : public QObject {
    Q_OBJECT

public:
    explicit LiveTvChannelsData(QObject *parent = nullptr) : QObject(parent) {}

public slots:
    void fillChannels() {}
};

} // namespace velmo
