#pragma once

#include <QAbstractListModel>

namespace velmo {

/// The apps that the user can start. Created by QML; has no rows yet.
class AppsModel : public QAbstractListModel {
    Q_OBJECT

public:
    explicit AppsModel(QObject *parent = nullptr) : QAbstractListModel(parent) {}

    int rowCount(const QModelIndex & = {}) const override { return 0; }
    QVariant data(const QModelIndex &, int) const override { return {}; }
};

} // namespace velmo
