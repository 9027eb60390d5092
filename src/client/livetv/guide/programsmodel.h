#pragma once

#include "guidewatcher.h"
#include "programlistmodel.h"

namespace velmo {

/// What is on in one half hour, on all visible channels in their order. Segment 0 runs from now to the next
/// half-hour mark of the local clock, segment 1 to the mark after it. Created by QML, which writes `segment`
/// or `onlyNow` and asks for the first load; from then on it follows the guide and the clock.
class ProgramsModel : public ProgramListModel {
    Q_OBJECT
    Q_PROPERTY(int segment READ segment WRITE setSegment)
    Q_PROPERTY(QDateTime segmentStartTime READ segmentStartTime NOTIFY segmentStartTimeChanged)
    Q_PROPERTY(QDateTime segmentEndTime READ segmentEndTime NOTIFY segmentEndTimeChanged)
    Q_PROPERTY(int itemsCount READ rowCount NOTIFY itemsCountChanged)
    /// Shrinks segment 0 to the moment of each load.
    Q_PROPERTY(bool onlyNow READ onlyNow WRITE setOnlyNow NOTIFY onlyNowChanged)

public:
    explicit ProgramsModel(QObject *parent = nullptr);

    int segment() const { return m_segment; }
    void setSegment(int segment);
    bool onlyNow() const { return m_onlyNow; }
    void setOnlyNow(bool onlyNow);
    QDateTime segmentStartTime() const { return m_start; }
    QDateTime segmentEndTime() const { return m_end; }

    bool obtainData();
    /// Loads at once.
    Q_INVOKABLE void obtainDataAsync() { obtainData(); }

    /// To the latest full or half hour.
    static void roundTimeDown(QDateTime &time);

signals:
    /// Follows every load.
    void itemsCountChanged();
    void onlyNowChanged();
    void segmentStartTimeChanged();
    void segmentEndTimeChanged();

private:
    bool isMoment() const { return m_segment == 0 && m_onlyNow; }
    void updateTimes();
    void segmentExpired();
    void findNextItemExpiration();
    void itemExpired();

    int m_segment = 0;
    bool m_onlyNow = false;
    QDateTime m_start, m_end;
    GuideWatcher m_guide;
    Alarm m_halfHour, m_expiry;
};

} // namespace velmo
