/// The I2C channels and the GPIO lines, and the micro-controller that they lead to.

#include <nexus/gpio.h>
#include <nexus/microcontroller.h>

#include "core/handles.h"
#include "core/log.h"
#include "link/link.h"
#include "link/protocol.h"
#include "tuner/mxl603.h"

#include <atomic>

using namespace velmo::nexus;

namespace {

struct I2c : Object {
    void close() override { link.close(); }

    Link link;
};

/// The tuner chips are simulated in the process that uses them.
struct TunerI2c : Object {};
constexpr unsigned tunerChannel = 1;

Mxl603 *chipAt(NEXUS_I2cHandle i2c, uint16_t address)
{
    return handles::find<TunerI2c>(i2c) ? Mxl603::at(address) : nullptr;
}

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

    NEXUS_GpioSettings settings() const
    {
        const std::lock_guard lock(mutex);
        return configured;
    }

    void configure(const NEXUS_GpioSettings &wanted)
    {
        interrupt.set(wanted.interruptMode != NEXUS_GpioInterrupt_eDisabled ? wanted.interrupt
                                                                            : NEXUS_CallbackDesc());
        const std::lock_guard lock(mutex);
        configured = wanted;
    }

    mutable std::mutex mutex;
    NEXUS_GpioSettings configured;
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
    if (channel == tunerChannel)
        return handles::add<NEXUS_I2cHandle>(std::make_shared<TunerI2c>());
    const auto i2c = std::make_shared<I2c>();
    return i2c->link.open(micro::i2cService, channel) ? handles::add<NEXUS_I2cHandle>(i2c) : nullptr;
}

void NEXUS_I2c_Close(NEXUS_I2cHandle i2c)
{
    handles::close<I2c>(i2c);
    handles::close<TunerI2c>(i2c);
}

NEXUS_Error NEXUS_I2c_Write(NEXUS_I2cHandle i2c, uint16_t address, uint8_t subAddress, const uint8_t *data,
                            size_t length)
{
    Mxl603 *chip = chipAt(i2c, address);
    if (!chip)
        return NEXUS_NOT_AVAILABLE;
    for (size_t i = 0; i < length; ++i)
        chip->write(uint8_t(subAddress + i), data[i]);
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_I2c_ReadNoAddr(NEXUS_I2cHandle i2c, uint16_t address, uint8_t *data, size_t length)
{
    const Mxl603 *chip = chipAt(i2c, address);
    if (!chip)
        return NEXUS_NOT_AVAILABLE;
    std::fill_n(data, length, chip->read());
    return NEXUS_SUCCESS;
}

void NEXUS_Gpio_GetDefaultSettings(unsigned, NEXUS_GpioSettings *settings)
{
    *settings = {};
}

NEXUS_GpioHandle NEXUS_Gpio_OpenAux(unsigned typeAndPin, const NEXUS_GpioSettings *settings)
{
    const auto gpio = std::make_shared<Gpio>();
    if (settings)
        gpio->configure(*settings);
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

void NEXUS_Gpio_GetSettings(NEXUS_GpioHandle handle, NEXUS_GpioSettings *settings)
{
    const auto gpio = handles::find<Gpio>(handle);
    *settings = gpio ? gpio->settings() : NEXUS_GpioSettings();
}

NEXUS_Error NEXUS_Gpio_SetSettings(NEXUS_GpioHandle handle, const NEXUS_GpioSettings *settings)
{
    const auto gpio = handles::find<Gpio>(handle);
    if (!gpio)
        return NEXUS_INVALID_PARAMETER;
    gpio->configure(*settings);
    return NEXUS_SUCCESS;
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
