#pragma once

#include "guidewatcher.h"
#include "livetvprograminfo.h"

#include <QVariantList>

#include <optional>

namespace velmo {

/// The guide as the screens draw it: a channel's time cut into cells that neither overlap nor leave gaps.
/// Created by QML. All times are seconds since 1970.
class GuideSchedule : public QObject {
    Q_OBJECT
    /// Counts up when the answers may have changed: a binding that asks must read it too.
    Q_PROPERTY(int revision READ revision NOTIFY changed)
    /// When the last known programme ends; 0 while the guide is empty.
    Q_PROPERTY(double horizon READ horizon NOTIFY changed)

public:
    struct Cell {
        qint64 start, end;
        /// Empty where nothing is known. A newer programme may have taken a part of its time.
        std::optional<LiveTvProgramInfo> program;
    };

    explicit GuideSchedule(QObject *parent = nullptr);

    int revision() const { return m_revision; }
    double horizon() const;

    /// The cells that cover that span, in their order; only those of gaps are cut to it. Each is a map of
    /// `start`, `end` and `known`, and where that is true also of `title`, `synopsis` and `rating`.
    Q_INVOKABLE QVariantList cells(const QString &channelId, double from, double to) const;

    /// Where programmes overlap, the broadcaster has changed its plans: the one that stands first in the list
    /// is the newest, and keeps the time.
    static std::vector<Cell> layOut(const LiveTvProgramInfos &newestFirst, qint64 from, qint64 to);

signals:
    void changed();

private:
    GuideWatcher m_guide;
    int m_revision = 0;
};

} // namespace velmo
