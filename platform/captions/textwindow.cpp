/*
 * Keeps the grid of cells of one caption window and the pen that writes into it. defineWindow()
 * must come first, since it creates the rows that the other methods index. Afterwards m_row always
 * names an existing row, and m_column is at most the row's length; movePen() restores this
 * whenever the grid or the position changes.
 */
#include "textwindow.h"

#include <algorithm>

namespace velmo::captions {

namespace {

// The parameters could ask for up to 16 rows and 64 columns.
constexpr size_t mostRows = 15;
constexpr size_t mostColumns = 42;

/// The standard's seven ready-made styles of windows and of pens.
constexpr struct {
    Window::Justify justify;
    Colour::Opacity fill;
} windowStyles[] = {
    {Window::Left, Colour::Solid}, {Window::Left, Colour::Transparent}, {Window::Centre, Colour::Solid},
    {Window::Left, Colour::Solid}, {Window::Left, Colour::Transparent}, {Window::Centre, Colour::Solid},
    {Window::Left, Colour::Solid},
};
constexpr struct {
    int font;
    bool outlined;
} penStyles[] = {{0, false}, {1, false}, {2, false}, {3, false}, {4, false}, {3, true}, {4, true}};

} // namespace

void TextWindow::defineWindow(const uint8_t *parameters)
{
    // Each definition leaves at least one row, so only the first finds none.
    const bool isNew = m_window.rows.empty();
    visible = parameters[0] & 0x20;
    priority = parameters[0] & 7;

    const bool inPercent = parameters[1] & 0x80;
    // Positions become fractions of the screen, from percent or from a grid of 75 by 210: 15 on
    // the grid is 0.2 down, and 127 percent is held at 1.
    m_window.y = std::min(1.0, (parameters[1] & 0x7F) / (inPercent ? 100.0 : 75.0));
    m_window.x = std::min(1.0, parameters[2] / (inPercent ? 100.0 : 210.0));
    m_window.anchor = std::min(8, parameters[3] >> 4);
    m_window.rows.resize(std::min<size_t>(mostRows, (parameters[3] & 15) + 1));
    for (std::vector<Cell> &row : m_window.rows)
        row.resize(std::min<size_t>(mostColumns, (parameters[4] & 63) + 1));
    // The window may have shrunk, which would leave the pen outside the rows.
    movePen(m_row, m_column);

    // Style 0 leaves all as it is, and is style 1 for a new window.
    if (const int style = std::max<int>(parameters[5] >> 3 & 7, isNew)) {
        m_window.justify = windowStyles[style - 1].justify;
        m_window.fill = {0, windowStyles[style - 1].fill};
    }
    if (const int style = std::max<int>(parameters[5] & 7, isNew)) {
        m_pen = {};
        m_pen.style = penStyles[style - 1].font;
        m_pen.edge = penStyles[style - 1].outlined;
        m_pen.background.opacity = m_pen.edge ? Colour::Transparent : Colour::Solid;
    }
}

void TextWindow::setWindowAttributes(const uint8_t *parameters)
{
    m_window.fill = Colour::from(parameters[0]);
    m_window.justify = Window::Justify((parameters[2] & 3) % 3); // Full justification is shown as left.
}

void TextWindow::setPenAttributes(const uint8_t *parameters)
{
    m_pen.size = std::min(2, parameters[0] & 3);
    m_pen.italic = parameters[1] & 0x80;
    m_pen.underline = parameters[1] & 0x40;
    m_pen.edge = parameters[1] >> 3 & 7;
    m_pen.style = parameters[1] & 7;
}

void TextWindow::setPenColor(const uint8_t *parameters)
{
    m_pen.foreground = Colour::from(parameters[0]);
    m_pen.background = Colour::from(parameters[1]);
    // The edge has no opacity of its own, so the top two bits are cleared.
    m_pen.edgeColour = Colour::from(parameters[2] & 63);
}

void TextWindow::setPenLocation(const uint8_t *parameters)
{
    movePen(parameters[0] & 15, parameters[1] & 63);
}

void TextWindow::write(char16_t character)
{
    // A full row drops further characters; nothing wraps.
    if (m_column < m_window.rows[m_row].size())
        m_window.rows[m_row][m_column++] = {character, m_pen};
}

void TextWindow::backspace()
{
    if (m_column > 0)
        m_window.rows[m_row][--m_column] = {};
}

void TextWindow::carriageReturn()
{
    auto &rows = m_window.rows;
    if (m_row + 1 < rows.size())
        return movePen(m_row + 1, 0);
    // On the last row the text scrolls: rows A, B, C become B, C, A, and restartRow() then empties
    // the A that has come round to the bottom.
    std::rotate(rows.begin(), rows.begin() + 1, rows.end());
    restartRow();
}

void TextWindow::restartRow()
{
    std::fill(m_window.rows[m_row].begin(), m_window.rows[m_row].end(), Cell());
    m_column = 0;
}

void TextWindow::formFeed()
{
    clear();
    movePen(0, 0);
}

// Leaves the pen where it is, unlike formFeed().
void TextWindow::clear()
{
    for (std::vector<Cell> &row : m_window.rows)
        std::fill(row.begin(), row.end(), Cell());
}

// Needs at least one row, or the subtraction would wrap round. In a row of 32 cells, column 40
// becomes 32, where write() drops characters but backspace() still removes the last one.
void TextWindow::movePen(size_t row, size_t column)
{
    m_row = std::min(row, m_window.rows.size() - 1);
    m_column = std::min(column, m_window.rows[m_row].size());
}

} // namespace velmo::captions
