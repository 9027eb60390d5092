/// The micro-controller, and the I2C channel and GPIO line that lead to it.

#include <nexus/gpio.h>
#include <nexus/microcontroller.h>

#include "core/handles.h"
#include "core/log.h"
#include "link/link.h"
#include "link/protocol.h"

#include <atomic>

using namespace velmo::nexus;

namespace {

struct I2c : Object {
    void close() override { link.close(); }

    Link link;
};

struct Gpio : Object {
    void close() override { link.close(); }

    void hear(const Message &notice)
    {
        if (const auto change = notice.as<micro::Interrupt>()) {
            level = change->level;
            pending = true;
            interrupt.fire();
        }
    }

    std::atomic<int> level = 1;
    std::atomic<bool> pending = false;
    Callback interrupt{*this};
    Link link;
};

/// Every command is answered with the next boot state; 0 when none comes.
uint8_t command(NEXUS_I2cHandle handle, const Message &request)
{
    const auto i2c = handles::find<I2c>(handle);
    const auto reply = i2c ? i2c->link.call<micro::NextBootState>(request) : std::nullopt;
    return reply ? reply->value : 0;
}

} // namespace

void NEXUS_I2c_GetDefaultSettings(NEXUS_I2cSettings *settings)
{
    *settings = {};
}

NEXUS_I2cHandle NEXUS_I2c_Open(unsigned channel, const NEXUS_I2cSettings *)
{
    const auto i2c = std::make_shared<I2c>();
    return i2c->link.open(micro::i2cService, channel) ? handles::add<NEXUS_I2cHandle>(i2c) : nullptr;
}

void NEXUS_I2c_Close(NEXUS_I2cHandle i2c)
{
    handles::close<I2c>(i2c);
}

void NEXUS_Gpio_GetDefaultSettings(unsigned, NEXUS_GpioSettings *settings)
{
    *settings = {};
}

NEXUS_GpioHandle NEXUS_Gpio_OpenAux(unsigned typeAndPin, const NEXUS_GpioSettings *settings)
{
    const auto gpio = std::make_shared<Gpio>();
    if (settings && settings->interruptMode != NEXUS_GpioInterrupt_eDisabled)
        gpio->interrupt.set(settings->interrupt);
    Link::Handlers handlers;
    handlers.notice = [gpio = gpio.get()](const Message &notice) { gpio->hear(notice); };
    return gpio->link.open(micro::gpioService, typeAndPin, handlers) ? handles::add<NEXUS_GpioHandle>(gpio)
                                                                     : nullptr;
}

void NEXUS_Gpio_Close(NEXUS_GpioHandle gpio)
{
    handles::close<Gpio>(gpio);
}

NEXUS_Error NEXUS_Gpio_GetStatus(NEXUS_GpioHandle handle, NEXUS_GpioStatus *status)
{
    const auto gpio = handles::find<Gpio>(handle);
    *status = gpio ? NEXUS_GpioStatus{gpio->level, gpio->pending.exchange(false)} : NEXUS_GpioStatus();
    return gpio ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

void SetBootState(NEXUS_I2cHandle i2c, int state)
{
    command(i2c, micro::SetBootState{state});
}

uint8_t GetmicroPNBS(NEXUS_I2cHandle i2c)
{
    return command(i2c, micro::GetNextBootState());
}

void ClearmicroPNBS(NEXUS_I2cHandle i2c)
{
    command(i2c, micro::ClearNextBootState());
}

void RebootHost(NEXUS_I2cHandle i2c)
{
    if (handles::find<I2c>(i2c) && std::system("reboot -f") != 0)
        logFailure("cannot run reboot");
}
