#pragma once

#include "guidewatcher.h"
#include "programlistmodel.h"

namespace velmo {

/// The programmes of one channel that start within the next 24 hours. Created by QML, which sets the channel
/// and asks for the first load; it reloads when the guide changes.
class EPGProgramsModel : public ProgramListModel {
    Q_OBJECT
    Q_PROPERTY(QString channelId MEMBER m_channelId)

public:
    explicit EPGProgramsModel(QObject *parent = nullptr);

    // These two do their work at once, and emit dataUpdated when it answers true.
    Q_INVOKABLE void obtainDataAsync();
    Q_INVOKABLE void updateDataAsync();
    /// The first row that starts at that time or later, else the last; -1 without rows.
    Q_INVOKABLE int getIndexByTime(const QDateTime &programTime) const;

public slots:
    /// True when there are rows.
    bool obtainData();
    /// Drops the programmes that have started and appends later ones. False when there were no rows.
    bool updateData();

signals:
    void dataUpdated(bool hasData);

private:
    QString m_channelId;
    qint64 m_loadTime = 0;
    GuideWatcher m_guide;
};

} // namespace velmo
