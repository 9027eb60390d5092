/*
 * Draws caption windows on one of two surfaces while the other is shown. show() clears the hidden
 * surface, has paint() draw each window, swaps the two and tells the host which area has changed.
 * paint() takes a grid from the largest pen, layOut() splits each row into runs of a single pen,
 * and fontOf() finds the loaded font or one that stands in for it.
 */
#include "canvas.h"

#include <QFile>
#include <QFontDatabase>
#include <QPainter>
#include <QPainterPath>

#include <optional>
#include <utility>

namespace velmo::captions {

namespace {

/// For the fonts that stand in, by pen size, on a surface of 720 lines.
constexpr int pixelSizes[] = {26, 32, 40};

QColor toQt(Colour colour)
{
    // Indexed by the opacity, whose values therefore have to keep this order.
    constexpr int alphas[] = {255, 255, 128, 0}; // Flashing is shown steadily.
    // Each channel has two bits, with red on top, and 85 spreads 0 to 3 over 0 to 255. Binary
    // 110100 gives 255, 85, 0.
    return {(colour.rgb >> 4) * 85, (colour.rgb >> 2 & 3) * 85, (colour.rgb & 3) * 85,
            alphas[colour.opacity]};
}

} // namespace

// Neighbouring characters that share a pen. The left edge is in pixels from the start of the row,
// until paint() shifts it.
struct Canvas::Run {
    Pen pen;
    QString text;
    int left, width;
};

Canvas::Canvas(NEXUS_SurfaceHandle first, NEXUS_SurfaceHandle second, const QSize &size,
               BDCC_WINLIB_UpdateCallback update)
    : m_next(first), m_shown(second), m_size(size), m_update(update)
{
}

bool Canvas::loadFont(const QString &path, int pixelSize, int style, int penSize, bool italic)
{
    // A file is registered with Qt once, even if several pens use it. A missing one is kept as -1,
    // which has no families, so loading fails until unloadFonts() has cleared the entry.
    if (!m_files.count(path))
        m_files[path] = QFile::exists(path) ? QFontDatabase::addApplicationFont(path) : -1;
    const QStringList families = QFontDatabase::applicationFontFamilies(m_files[path]);
    if (families.isEmpty() || pixelSize <= 0)
        return false;
    QFont &font = m_fonts[{style, penSize, italic}] = QFont(families.first());
    font.setPixelSize(pixelSize);
    font.setItalic(italic);
    return true;
}

void Canvas::unloadFonts()
{
    // The fonts go before the files that they come from.
    m_fonts.clear();
    for (const auto &[path, number] : std::exchange(m_files, {}))
        QFontDatabase::removeApplicationFont(number);
}

QFont Canvas::fontOf(const Pen &pen) const
{
    if (const auto loaded = m_fonts.find({pen.style, pen.size, pen.italic}); loaded != m_fonts.end())
        return loaded->second;
    const bool monospaced = pen.style <= 1 || pen.style == 3;
    QFont font(monospaced ? "monospace" : pen.style == 2 ? "serif" : "sans-serif");
    // The pen size is an index from 0 to 2. Size 2 on a surface of 1080 lines gives 40 * 1080 /
    // 720 = 60 pixels.
    font.setPixelSize(pixelSizes[pen.size] * m_size.height() / 720);
    font.setItalic(pen.italic);
    font.setCapitalization(pen.style == 7 ? QFont::SmallCaps : QFont::MixedCase);
    return font;
}

std::vector<Canvas::Run> Canvas::layOut(const std::vector<Cell> &row, int cellWidth) const
{
    std::vector<Run> runs;
    int left = 0;
    for (auto cell = row.begin(); cell != row.end();) {
        // Empty cells take the grid's width, but text takes its own. With cells of 20 pixels, two
        // empty ones put the next run at 40; if that is 30 wide, what follows starts at 70.
        if (!cell->character) {
            left += cellWidth;
            ++cell;
            continue;
        }
        Run run{cell->pen, {}, left, 0};
        for (; cell != row.end() && cell->character && cell->pen.key() == run.pen.key(); ++cell)
            run.text += QChar(cell->character);
        left += run.width = QFontMetrics(fontOf(run.pen)).horizontalAdvance(run.text);
        runs.push_back(run);
    }
    return runs;
}

QRect Canvas::paint(QPainter &painter, const Window &window) const
{
    // The largest pen decides the grid.
    std::optional<Pen> largest;
    for (const std::vector<Cell> &row : window.rows) {
        for (const Cell &cell : row) {
            if (cell.character && (!largest || cell.pen.size > largest->size))
                largest = cell.pen;
        }
    }
    // A window without characters isn't drawn, not even its fill. Past this point there is at
    // least one row, so dividing by the number of rows is possible.
    if (!largest)
        return {};
    const QFontMetrics grid(fontOf(*largest));
    const int rows = int(window.rows.size());
    const QRect safe(m_size.width() / 10, m_size.height() / 20, m_size.width() * 8 / 10,
                     m_size.height() * 9 / 10);
    const int cellWidth = grid.horizontalAdvance('0');
    // Rows are squeezed if need be, so that all of them fit the safe area's height.
    const int rowHeight = std::min(grid.height(), safe.height() / rows);

    const QSize size(cellWidth * int(window.rows[0].size()), rowHeight * rows);
    // Anchors run row by row from 0 at the top left to 8 at the bottom right. On 1280 by 720, a
    // window of 400 by 100 with anchor 7, x 0.5 and y 1 gets left = 128 + 512 - 200 = 440 and top
    // = 36 + 648 - 100 = 584.
    const int left = safe.left() + int(window.x * safe.width()) - size.width() * (window.anchor % 3) / 2;
    const int top = safe.top() + int(window.y * safe.height()) - size.height() * (window.anchor / 3) / 2;
    if (window.fill.opacity != Colour::Transparent)
        painter.fillRect(QRect(QPoint(left, top), size) & safe, toQt(window.fill));

    // Text is pushed back into the safe area; a window's empty end may hang over it.
    std::vector<std::vector<Run>> lines;
    int textRight = 0;
    for (const std::vector<Cell> &row : window.rows) {
        std::vector<Run> &runs = lines.emplace_back(layOut(row, cellWidth));
        if (runs.empty())
            continue;
        // Centring goes by the text, not by the empty cells around it. In a window 400 wide, text
        // from 40 to 240 is shifted by 60 and then runs from 100 to 300.
        const int start = runs.front().left, end = runs.back().left + runs.back().width;
        const int shift = window.justify == Window::Left    ? 0
                          : window.justify == Window::Right ? size.width() - end
                                                            : (size.width() - end - start) / 2;
        for (Run &run : runs)
            run.left += shift;
        textRight = std::max(textRight, end + shift);
    }
    // The outer max wins, so text that is too wide starts at the safe area's left edge and runs
    // over on the right.
    const QPoint origin(std::max(safe.left(), std::min(left, safe.right() - textRight)),
                        std::max(safe.top(), std::min(top, safe.bottom() - size.height())));

    for (int row = 0; row < rows; ++row) {
        for (const Run &run : lines[row]) {
            const QRect box(origin + QPoint(run.left, row * rowHeight), QSize(run.width, rowHeight));
            QFont font = fontOf(run.pen);
            font.setUnderline(run.pen.underline);
            QPainterPath letters;
            // The baseline comes from the grid's font, so pens of different sizes share it. A row
            // of 40 with ascent 30 and descent 8 has it at 31.
            letters.addText(box.left(), box.top() + (rowHeight + grid.ascent() - grid.descent()) / 2.0, font,
                            run.text);
            painter.fillRect(box, toQt(run.pen.background));
            // The letters are filled last and cover the inner half of the stroke, which leaves an
            // edge of 2 pixels.
            if (run.pen.edge)
                painter.strokePath(letters, QPen(toQt(run.pen.edgeColour), 4));
            painter.fillPath(letters, toQt(run.pen.foreground));
        }
    }
    // Covers the fill as well as the moved text, with a row to spare above and below for what
    // reaches out of its box.
    return {0, std::min(top, origin.y()) - rowHeight, m_size.width(),
            size.height() + std::abs(top - origin.y()) + 2 * rowHeight};
}

void Canvas::show(const Windows &windows)
{
    NEXUS_SurfaceMemory memory;
    if (NEXUS_Surface_GetMemory(m_next, &memory) != NEXUS_SUCCESS)
        return;
    // The image works directly on the surface's memory, so whatever is painted needs no copying.
    QImage image(static_cast<uchar *>(memory.buffer), m_size.width(), m_size.height(), int(memory.pitch),
                 QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QRect painted;
    {
        // The block ends the painter before the surface is handed over.
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        for (const Window &window : windows)
            painted |= paint(painter, window) & image.rect();
    }

    // The area of the last captions is included, or those that have gone would stay on the screen.
    // If both areas are empty, the surfaces aren't swapped.
    const QRect changed = painted | std::exchange(m_painted, painted);
    if (changed.isEmpty())
        return;
    NEXUS_Rect rect{int16_t(changed.x()), int16_t(changed.y()), uint16_t(changed.width()),
                    uint16_t(changed.height())};
    std::swap(m_next, m_shown);
    m_update(m_shown, &rect);
}

} // namespace velmo::captions
