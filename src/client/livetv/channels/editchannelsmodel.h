#pragma once

#include "livetvchannelitem.h"

#include <QAbstractListModel>

namespace velmo {

/// Every channel, the hidden ones too, as they were at the last obtainData(). Created by QML.
class EditChannelsModel : public QAbstractListModel {
    Q_OBJECT

public:
    explicit EditChannelsModel(QObject *parent = nullptr) : QAbstractListModel(parent) {}

    int rowCount(const QModelIndex & = {}) const override { return m_channels.size(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return LiveTvChannelItem::roleNames(); }

    /// A copy, for the caller to own, of the nearest row's channel; null without rows.
    Q_INVOKABLE QObject *get(int index) const;
    Q_INVOKABLE void obtainData();

signals:
    void dataUpdated();

private:
    QList<LiveTvChannelItemPtr> m_channels;
};

} // namespace velmo
