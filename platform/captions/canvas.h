#pragma once

#include "window.h"

#include <captions/winlib.h>

#include <QFont>
#include <QRect>

#include <map>

class QPainter;

namespace velmo::captions {

/// What stands behind a handle of the window library: the fonts, and two surfaces that it paints in turn.
class Canvas {
public:
    Canvas(NEXUS_SurfaceHandle first, NEXUS_SurfaceHandle second, const QSize &size,
           BDCC_WINLIB_UpdateCallback update);
    ~Canvas() { unloadFonts(); }

    bool loadFont(const QString &path, int pixelSize, int style, int penSize, bool italic);
    void unloadFonts();
    void show(const Windows &windows);

private:
    struct Run;

    QFont fontOf(const Pen &pen) const;
    /// The stretches of a row that one pen has written, placed from its start.
    std::vector<Run> layOut(const std::vector<Cell> &row, int cellWidth) const;
    /// Answers the area that it has painted.
    QRect paint(QPainter &painter, const Window &window) const;

    NEXUS_SurfaceHandle m_next, m_shown;
    const QSize m_size;
    const BDCC_WINLIB_UpdateCallback m_update;
    QRect m_painted;
    /// By style, pen size and slant.
    std::map<std::tuple<int, int, bool>, QFont> m_fonts;
    /// Qt's numbers for the files that are loaded.
    std::map<QString, int> m_files;
};

} // namespace velmo::captions
