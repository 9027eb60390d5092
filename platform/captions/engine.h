#pragma once

#include "decoder.h"

#include <captions/dcc.h>

#include <functional>

namespace velmo::captions {

/// What stands behind a handle of the caption engine: it feeds a decoder, lays the viewer's wishes over what
/// that makes, and has it shown whenever it changes.
class Engine {
public:
    explicit Engine(std::function<void(const Windows &)> show) : m_show(std::move(show)) {}

    bool init(int service, B_Dcc_Type standard);
    /// False before init().
    bool process(const uint8_t *triplets, unsigned count);
    void setOverrides(uint32_t mask, const B_Dcc_OverRides &overrides);
    std::string text() const;

    B_Dcc_Settings settings;

private:
    void showIfChanged();

    const std::function<void(const Windows &)> m_show;
    std::unique_ptr<Decoder> m_decoder;
    uint32_t m_mask = 0;
    B_Dcc_OverRides m_overrides{};
    Windows m_decoded;
    Decoder::Instant m_lastChange;
    Windows m_shown;
};

} // namespace velmo::captions
