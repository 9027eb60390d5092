/*
 * Keeps the rows as shared items from the factory and wraps each change of the list in the calls
 * Qt's views need. An item's signal is traced back to its rows by the sender.
 */
#include "programlistmodel.h"

#include "livetv/channels/rowcopy.h"
#include "livetvprogramitemfactory.h"

namespace velmo {

QVariant ProgramListModel::data(const QModelIndex &index, int role) const
{
    // A row out of range gives a null pointer and so an empty value.
    const LiveTvProgramItemPtr program = m_programs.value(index.row());
    return program ? program->data(role) : QVariant();
}

QObject *ProgramListModel::get(int index) const
{
    return copyOfNearestRow(m_programs, index);
}

void ProgramListModel::setPrograms(const LiveTvProgramInfos &programs)
{
    beginResetModel();
    m_programs.clear();
    append(programs);
    endResetModel();
}

void ProgramListModel::appendPrograms(const LiveTvProgramInfos &programs)
{
    if (programs.isEmpty())
        return;
    // Qt wants the last row inclusive: 2 programmes after 3 rows are rows 3 to 4. An empty list
    // would give a range that ends before it starts.
    beginInsertRows({}, rowCount(), rowCount() + programs.size() - 1);
    append(programs);
    endInsertRows();
}

void ProgramListModel::removePrograms(int first, int count)
{
    beginRemoveRows({}, first, first + count - 1);
    m_programs.erase(m_programs.begin() + first, m_programs.begin() + first + count);
    endRemoveRows();
}

void ProgramListModel::append(const LiveTvProgramInfos &programs)
{
    for (const LiveTvProgramInfo &program : programs) {
        m_programs.append(LiveTvProgramItemFactory::get(program));
        // One item may fill several rows or return after a reset; a second connection would report
        // each change twice.
        connect(m_programs.last().data(), &LiveTvProgramItem::recordingChanged, this,
                &ProgramListModel::itemChanged, Qt::UniqueConnection);
    }
}

// By the item and not by its id, which another channel's programme may have too.
void ProgramListModel::itemChanged()
{
    for (int row = 0; row < rowCount(); ++row) {
        if (m_programs[row] == sender())
            emit dataChanged(index(row), index(row));
    }
}

} // namespace velmo

#include "moc_programlistmodel.cpp"
