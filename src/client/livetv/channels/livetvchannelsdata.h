#pragma once

#include "livetvchannelitem.h"

#include <shared_mutex>

namespace velmo {

class LiveTvProgramItem;

/// The channel list, built from the device setting "channels". Owned by the Application and rebuilt on the
/// GUI thread; any thread may ask it, and the items that it hands out stay valid and unchanged.
class LiveTvChannelsData : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool hasRecordable READ hasRecordable NOTIFY hasRecordableChanged)

public:
    using LiveTvChannelItemPtr = velmo::LiveTvChannelItemPtr;

    enum ChannelDirection { NextChannel, PreviousChannel, CurrentChannel };
    Q_ENUM(ChannelDirection)

    explicit LiveTvChannelsData(QObject *parent = nullptr) : QObject(parent) {}

    /// Null when there is none. Hidden channels are found too.
    LiveTvChannelItemPtr getChannelById(const QString &id) const;
    LiveTvChannelItemPtr getChannelByVirtualId(const QString &virtualId) const;
    /// All channels in the order of their numbers.
    QList<LiveTvChannelItemPtr> getChannelsList() const;
    /// The visible ones, in the same order.
    QList<LiveTvChannelItemPtr> getFilteredChannelsList() const;
    /// The first visible channel, or null.
    LiveTvChannelItemPtr getFirstMajorChannel() const;
    bool hasRecordable() const;

    // A channel as the map of its properties; invalid when there is none.
    Q_INVOKABLE QVariant getVarChannelByVirtualId(const QString &virtualId) const;
    Q_INVOKABLE QVariant getVarChannelById(const QString &id) const;
    /// Goes round among the visible channels, of which the given one must be one.
    Q_INVOKABLE QVariant getNextChannel(const QString &virtualId, ChannelDirection direction) const;

    /// The shared item of what is on now; null when nothing is, and for a hidden channel.
    QSharedPointer<LiveTvProgramItem> getCurrentProgramItemByChannelId(const QString &channelId) const;
    /// The same as a copy that the caller owns.
    Q_INVOKABLE QObject *getCurrentProgramItemByChannelId_NEW(const QString &channelId) const;

public slots:
    void fillChannels();

signals:
    /// Both follow every rebuild, whether or not it changed anything.
    void dataChanged();
    void hasRecordableChanged();

private:
    struct LineUp {
        QHash<QString, LiveTvChannelItemPtr> byId, byVirtualId;
        QList<LiveTvChannelItemPtr> all, visible;
        bool hasRecordable = false;
    };

    mutable std::shared_mutex m_lock;
    LineUp m_lineUp;
};

/// Whether a comes before b or has the same number: 2.1, 7, 7.2, 7.10, 13.1.
bool compareChannels(const LiveTvChannelItemPtr &a, const LiveTvChannelItemPtr &b);

} // namespace velmo
