#pragma once

#include <QAbstractListModel>

namespace velmo {

/// The programmes that the home screen offers. Created by QML; has no rows yet.
class ProgramsModel : public QAbstractListModel {
    Q_OBJECT

public:
    explicit ProgramsModel(QObject *parent = nullptr) : QAbstractListModel(parent) {}

    int rowCount(const QModelIndex & = {}) const override { return 0; }
    QVariant data(const QModelIndex &, int) const override { return {}; }
};

} // namespace velmo
