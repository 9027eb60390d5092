// CEA-608, by libzvbi.

#include "decoder.h"

#include <libzvbi.h>

namespace velmo::captions {

namespace {

Colour colourOf(vbi_rgba rgba, Colour::Opacity opacity)
{
    const auto level = [rgba](int byte) { return rgba >> (8 * byte + 6) & 3; }; // Red is the lowest.
    return {uint8_t(level(0) << 4 | level(1) << 2 | level(2)), opacity};
}

Cell cellOf(const vbi_page &page, const vbi_char &character)
{
    if (character.opacity == VBI_TRANSPARENT_SPACE)
        return {};
    Cell cell{char16_t(character.unicode), {}};
    cell.pen.italic = character.italic;
    cell.pen.underline = character.underline;
    cell.pen.foreground =
        colourOf(page.color_map[character.foreground], character.flash ? Colour::Flashing : Colour::Solid);
    cell.pen.background = colourOf(page.color_map[character.background],
                                   character.opacity == VBI_OPAQUE             ? Colour::Solid
                                   : character.opacity == VBI_SEMI_TRANSPARENT ? Colour::Translucent
                                                                               : Colour::Transparent);
    return cell;
}

class Cea608Decoder : public Decoder {
public:
    explicit Cea608Decoder(int channel) : m_channel(channel)
    {
        // A viewer who tunes in amid a caption has missed "resume caption loading", and would miss the
        // caption.
        constexpr uint8_t addresses[] = {0x94, 0x1C, 0x15, 0x9D};
        Cea608Decoder::take((channel - 1) / 2, addresses[channel - 1], 0x20, {});
    }

    void take(int ccType, uint8_t first, uint8_t second, Instant) override
    {
        // The other field's bytes would only disturb the library's idea of the current channel.
        if (ccType != (m_channel - 1) / 2)
            return;
        // Commands are sent twice, which the library allows for in the first field only.
        const bool isCommand = (first & 0x70) == 0x10;
        const int pair = first << 8 | second;
        const bool isRepeat = ccType == 1 && pair == m_lastCommand;
        m_lastCommand = isCommand && !isRepeat ? pair : -1;
        if (isRepeat)
            return;
        vbi_sliced line{VBI_SLICED_CAPTION_525, ccType == 0 ? 21u : 284u, {first, second}};
        // It takes any other pace for lost frames.
        vbi_decode(m_library.get(), &line, 1, m_time += 1 / 30.0);
    }

    /// The whole grid of 15 rows is one window.
    Windows windows() override
    {
        vbi_page page;
        if (!vbi_fetch_cc_page(m_library.get(), &page, m_channel, false))
            return {};
        Window window{0.5, 0.5, 4, Window::Left, {0, Colour::Transparent}, {}};
        for (int row = 0; row < page.rows; ++row) {
            std::vector<Cell> &cells = window.rows.emplace_back();
            for (int column = 0; column < page.columns; ++column)
                cells.push_back(cellOf(page, page.text[row * page.columns + column]));
        }
        return {window};
    }

private:
    const int m_channel;
    const std::unique_ptr<vbi_decoder, decltype(&vbi_decoder_delete)> m_library{vbi_decoder_new(),
                                                                                vbi_decoder_delete};
    double m_time = 0;
    int m_lastCommand = -1;
};

} // namespace

std::unique_ptr<Decoder> makeCea608Decoder(int channel)
{
    return std::make_unique<Cea608Decoder>(channel);
}

} // namespace velmo::captions
