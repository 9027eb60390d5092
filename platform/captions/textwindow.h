#pragma once

#include "window.h"

namespace velmo::captions {

/// One of the eight windows of a CEA-708 service, with its pen. Text runs from left to right and scrolls up.
class TextWindow {
public:
    // These take the parameters of the command of the same name.
    /// A window that exists keeps its text.
    void defineWindow(const uint8_t *parameters);
    void setWindowAttributes(const uint8_t *parameters);
    void setPenAttributes(const uint8_t *parameters);
    void setPenColor(const uint8_t *parameters);
    void setPenLocation(const uint8_t *parameters);

    /// 0 is a space through which the picture shows.
    void write(char16_t character);
    void backspace();
    void carriageReturn();
    /// Empties the pen's row and goes to its start.
    void restartRow();
    void formFeed();
    void clear();

    const Window &window() const { return m_window; }

    bool visible = false;
    /// 0 is in front.
    int priority = 0;

private:
    void movePen(size_t row, size_t column);

    Window m_window;
    Pen m_pen;
    size_t m_row = 0;
    /// May stand just behind the last one.
    size_t m_column = 0;
};

} // namespace velmo::captions
