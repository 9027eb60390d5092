/*
 * Runs caption bytes through the decoder that init() has chosen and hands the resulting windows to
 * a callback when the picture differs from the last one. The decoder's own result is kept apart
 * from what is shown, so that changed overrides can be laid over it afresh without new bytes.
 */
#include "engine.h"

#include <QStringList>

namespace velmo::captions {

bool Engine::init(int service, B_Dcc_Type standard)
{
    const bool is608 = standard == B_Dcc_Type_e608;
    // A refused call leaves an earlier decoder in place.
    if ((!is608 && standard != B_Dcc_Type_e708) || service < 1 || service > (is608 ? 4 : 63))
        return false;
    m_decoder = is608 ? makeCea608Decoder(service) : makeCea708Decoder(service);
    return true;
}

bool Engine::process(const uint8_t *triplets, unsigned count)
{
    if (!m_decoder)
        return false;
    const Decoder::Instant now = std::chrono::steady_clock::now();
    for (const uint8_t *triplet = triplets; triplet != triplets + 3 * count; triplet += 3)
        m_decoder->take(triplet[0], triplet[1], triplet[2], now);
    // Also with a count of 0, since a delay may have run out.
    m_decoder->tick(now);

    // Compared before the overrides are applied, so that only the decoder's changes restart the
    // timeout, not the viewer's.
    if (Windows decoded = m_decoder->windows(); decoded != m_decoded) {
        m_decoded = std::move(decoded);
        m_lastChange = now;
    }
    showIfChanged();
    return true;
}

void Engine::setOverrides(uint32_t mask, const B_Dcc_OverRides &overrides)
{
    m_mask = mask;
    m_overrides = overrides;
    showIfChanged();
}

void Engine::showIfChanged()
{
    // Stale captions are only hidden: m_decoded keeps them, and the next change shows them again
    // with it.
    const bool isStale =
        std::chrono::steady_clock::now() - m_lastChange > std::chrono::milliseconds(settings.timeoutMs);
    Windows windows = isStale ? Windows() : m_decoded;
    // Packs the opacity above the six colour bits, as in the caption commands: opacity 1 with 0x30
    // gives 0x70.
    const auto colour = [](uint32_t rgb, uint32_t opacity) {
        return Colour::from(uint8_t(opacity << 6 | (rgb & 63)));
    };
    for (Window &window : windows) {
        for (std::vector<Cell> &row : window.rows) {
            for (Cell &cell : row) {
                if (m_mask & B_DCC_OVERRIDE_PEN_SIZE)
                    cell.pen.size = int(std::min(2u, m_overrides.penSize));
                if (m_mask & B_DCC_OVERRIDE_FOREGROUND)
                    cell.pen.foreground = colour(m_overrides.foregroundColor, m_overrides.foregroundOpacity);
                if (m_mask & B_DCC_OVERRIDE_BACKGROUND)
                    cell.pen.background = colour(m_overrides.backgroundColor, m_overrides.backgroundOpacity);
            }
        }
    }
    if (windows != m_shown)
        m_show(m_shown = std::move(windows));
}

std::string Engine::text() const
{
    QStringList lines;
    for (const Window &window : m_shown) {
        for (const std::vector<Cell> &row : window.rows) {
            QString line;
            for (const Cell &cell : row)
                line += QChar(cell.character ? cell.character : u' ');
            if (!line.trimmed().isEmpty())
                lines << line.trimmed();
        }
    }
    return lines.join('\n').toStdString();
}

} // namespace velmo::captions
