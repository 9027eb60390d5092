#pragma once

#include <QAbstractListModel>

namespace velmo {

/// The channels of the guide. Created by QML; has no rows yet.
class EPGChannelsModel : public QAbstractListModel {
    Q_OBJECT

public:
    explicit EPGChannelsModel(QObject *parent = nullptr) : QAbstractListModel(parent) {}

    int rowCount(const QModelIndex & = {}) const override { return 0; }
    QVariant data(const QModelIndex &, int) const override { return {}; }
};

} // namespace velmo
