#pragma once

#include <QAbstractListModel>

namespace velmo {

/// The channels that the user can show or hide. Created by QML; has no rows yet.
class EditChannelsModel : public QAbstractListModel {
    Q_OBJECT

public:
    explicit EditChannelsModel(QObject *parent = nullptr) : QAbstractListModel(parent) {}

    int rowCount(const QModelIndex & = {}) const override { return 0; }
    QVariant data(const QModelIndex &, int) const override { return {}; }
};

} // namespace velmo
