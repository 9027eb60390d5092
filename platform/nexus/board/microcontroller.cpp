/*
 * Plays a micro-controller that programs reach through two services: one for its boot states, one
 * for its interrupt line. The console's mcu command stores a next boot state and notifies the
 * program that watches the line, which can then read the value through the other service. The
 * sessions keep no state of their own but work on the controller's members.
 */
#include "board/microcontroller.h"

#include "link/protocol.h"
#include "link/switchboard.h"

#include <json/value.h>

namespace velmo::nexus {

namespace {

constexpr unsigned i2cChannel = 3;
constexpr unsigned interruptLine = 0x40004;

} // namespace

class MicroController::I2cSession : public Session {
public:
    explicit I2cSession(MicroController &controller) : m_controller(controller) {}

    Message handle(const Message &request) override
    {
        // Both kinds of request, and others that merely read, get the next boot state as the
        // reply; after a clearing it is 0 already.
        if (const auto boot = request.as<micro::SetBootState>())
            m_controller.m_bootState = boot->state;
        if (request.as<micro::ClearNextBootState>()) {
            m_controller.m_nextBootState = 0;
            m_controller.m_cleared = true;
        }
        return micro::NextBootState{m_controller.m_nextBootState};
    }

private:
    MicroController &m_controller;
};

// Watches the interrupt line for as long as it exists; its end makes the line free again.
class MicroController::GpioSession : public Session {
public:
    GpioSession(MicroController &controller, std::shared_ptr<Peer> peer) : m_controller(controller)
    {
        m_controller.m_listener = std::move(peer);
    }
    ~GpioSession() override { m_controller.m_listener = nullptr; }

    Message handle(const Message &) override { return {}; }

private:
    MicroController &m_controller;
};

MicroController::MicroController(Switchboard &switchboard, Console &console)
{
    switchboard.offer(micro::i2cService, [this](unsigned channel, std::shared_ptr<Peer>) {
        return channel == i2cChannel ? std::make_unique<I2cSession>(*this) : nullptr;
    });
    switchboard.offer(micro::gpioService, [this](unsigned line, std::shared_ptr<Peer> peer) {
        // Only one watcher at a time: a second would replace the first, and the end of either
        // would leave the line without one.
        return line == interruptLine && !m_listener ? std::make_unique<GpioSession>(*this, peer) : nullptr;
    });
    console.addCommand("mcu", [this](const Console::Words &words) { return interrupt(words); });
    console.addState([this](Json::Value &state) {
        state["mcu"]["bootState"] = m_bootState;
        state["mcu"]["nbs"] = m_nextBootState;
        state["mcu"]["cleared"] = m_cleared;
        state["mcu"]["watched"] = m_listener != nullptr;
    });
}

TvAnswer MicroController::interrupt(const Console::Words &words)
{
    const bool shaped = (words.size() == 2 || words.size() == 3) && words[0] == "interrupt";
    // The shape is tested first, as words[1] may not exist. The limit of 255 means that the cast
    // to uint8_t below loses nothing.
    const auto value = shaped ? parseNumber(words[1], UINT8_MAX) : std::nullopt;
    // The level is 0 unless given: "interrupt 0x20" means the value 32 at level 0.
    const auto level = parseNumber(words.size() == 3 ? words[2] : "0", 1);
    if (!value || !level)
        return {false, "mcu takes interrupt, a value of 0 to 255, and maybe the line's level"};
    // Refused before anything changes, so the next boot state stays as it was.
    if (!m_listener)
        return {false, "no program watches the micro-controller's line"};
    // Stored before the notice goes out, so that a program that reads it in answer to the
    // interrupt gets the new value.
    m_nextBootState = uint8_t(*value);
    m_listener->notify(micro::Interrupt{int(*level)});
    return {};
}

} // namespace velmo::nexus
