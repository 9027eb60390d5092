#pragma once

#include <QAbstractListModel>

namespace velmo {

/// The base of the lists of recordings, none of which has rows yet. Lives on the GUI thread.
class RecordingsModel : public QAbstractListModel {
    Q_OBJECT

public:
    enum RecordingsModelType {
        RecordingsModelMovie,
        RecordingsModelSport,
        RecordingsModelTVShow,
        RecordingsModelOther,
        RecordingsModelRecent = 10,
        RecordingsModelShowSeason,
        RecordingsModelUpcoming,
        RecordingsModelFailed,
        RecordingsModelConflict,
    };
    Q_ENUM(RecordingsModelType)

    enum RecordingsModelSort {
        RecordingsModelSortTimeDesc,
        RecordingsModelSortTimeAsc,
        RecordingsModelSortTextDesc,
        RecordingsModelSortTextAsc,
        RecordingsModelSortNaturalDesc,
        RecordingsModelSortNaturalAsc,
    };
    Q_ENUM(RecordingsModelSort)

    explicit RecordingsModel(QObject *parent = nullptr) : QAbstractListModel(parent) {}

    int rowCount(const QModelIndex & = {}) const override { return 0; }
    QVariant data(const QModelIndex &, int) const override { return {}; }
};

} // namespace velmo
