#pragma once

#include "livetvprogramitem.h"

#include <QAbstractListModel>

namespace velmo {

/// The base of the models with one programme in each row. A change of a programme's recording marks reaches
/// its row. Lives on the GUI thread.
class ProgramListModel : public QAbstractListModel {
    Q_OBJECT

public:
    int rowCount(const QModelIndex & = {}) const override { return m_programs.size(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return LiveTvProgramItem::roleNames(); }

    /// A copy, for the caller to own, of the nearest row's programme; null without rows.
    Q_INVOKABLE QObject *get(int index) const;

protected:
    using QAbstractListModel::QAbstractListModel;

    const LiveTvProgramInfo &program(int row) const { return m_programs[row]->info(); }
    void setPrograms(const LiveTvProgramInfos &programs);
    void appendPrograms(const LiveTvProgramInfos &programs);
    void removePrograms(int first, int count);

private:
    void append(const LiveTvProgramInfos &programs);
    void itemChanged();

    QList<LiveTvProgramItemPtr> m_programs;
};

} // namespace velmo
