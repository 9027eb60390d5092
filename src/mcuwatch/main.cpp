// Sleeps until a button of the front panel asks for a reboot, then records why, stops the system and has the
// front micro-controller reset it.

#include <nexus/bkni.h>
#include <nexus/gpio.h>
#include <nexus/microcontroller.h>
#include <nexus/platform.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

namespace {

constexpr unsigned I2cChannel = 3;
constexpr unsigned I2cClockRate = 47000;
constexpr unsigned GpioType = 4;
constexpr unsigned GpioPin = 4;
constexpr char RebootCauseFile[] = "/.velmo/last_reboot";

/// The digits are those of Application::RebootCause, which `client` reads at its next start.
enum RebootCause : char { ResetButton = '0', RecoveryButton = '6', RmaButton = '7' };

// The defaults are fetched first, so that only the clock rate differs from them.
NEXUS_I2cHandle openMicroController()
{
    NEXUS_I2cSettings settings;
    NEXUS_I2c_GetDefaultSettings(&settings);
    settings.clockRate = I2cClockRate;
    return NEXUS_I2c_Open(I2cChannel, &settings);
}

NEXUS_GpioHandle openInterruptLine(BKNI_EventHandle interrupted)
{
    NEXUS_GpioSettings settings;
    NEXUS_Gpio_GetDefaultSettings(GpioType, &settings);
    settings.mode = NEXUS_GpioMode_eInput;
    settings.interruptMode = NEXUS_GpioInterrupt_eEdge;
    // The callback does nothing but set the event; the waiting loop in main's thread does the
    // rest.
    settings.interrupt = {[](void *event, int) { BKNI_SetEvent(static_cast<BKNI_EventHandle>(event)); },
                          interrupted};
    // The type goes into the upper half and the pin into the lower: 4 << 16 | 4 is 0x40004.
    return NEXUS_Gpio_OpenAux(GpioType << 16 | GpioPin, &settings);
}

/// Only an interrupt that leaves the line at 0 counts.
void waitForRebootRequest(NEXUS_GpioHandle line, BKNI_EventHandle interrupted)
{
    NEXUS_GpioStatus status;
    do {
        BKNI_WaitForEvent(interrupted, BKNI_INFINITE);
        // Reset before the line is read: an edge that comes after the reading sets the event again
        // and gets its own turn. The other way round, it could be lost.
        BKNI_ResetEvent(interrupted);
        NEXUS_Gpio_GetStatus(line, &status);
        std::printf("GPIO%d: value %d, interrupt status %d\n", GpioPin, status.value,
                    status.interruptPending);
    } while (status.value != 0);
    std::puts("micro-P interrupt");
}

void recordRebootCause(int nextBootState)
{
    FILE *file = std::fopen(RebootCauseFile, "w");
    if (!file) {
        std::printf("failed opening %s, reason: %s\n", RebootCauseFile, std::strerror(errno));
        return;
    }
    // State 2 writes '6', state 3 writes '7' and any other value writes '0', as a single character
    // without a newline. Mode "w" has already emptied the file of the previous cause.
    std::fputc(nextBootState == 2 ? RecoveryButton : nextBootState == 3 ? RmaButton : ResetButton, file);
    std::fclose(file);
}

/// The reboot goes on, whatever becomes of the command.
void run(const std::string &command)
{
    [[maybe_unused]] const int status = std::system(command.c_str());
}

} // namespace

int main()
{
    // Line buffering brings each message out at once even when stdout is a file or pipe; otherwise
    // it could sit in the buffer throughout the long wait.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    NEXUS_Platform_AuthenticatedJoin(nullptr);
    const NEXUS_I2cHandle i2c = openMicroController();
    if (!i2c) {
        std::fprintf(stderr, "NEXUS_I2c_Open(%d, ...) failed!\n", I2cChannel);
        return -1;
    }
    // The event has to exist before the line is opened, since the interrupt callback receives it
    // as its context.
    BKNI_EventHandle interrupted;
    BKNI_CreateEvent(&interrupted);
    const NEXUS_GpioHandle line = openInterruptLine(interrupted);

    SetBootState(i2c, 1);
    // Cleared before the wait, so that the value read afterwards isn't left over from an earlier
    // request.
    ClearmicroPNBS(i2c);
    std::puts("Waiting for micro-P interrupt...");
    waitForRebootRequest(line, interrupted);

    const int nextBootState = GetmicroPNBS(i2c);
    std::printf("NBS value is %d, calling bootmode.\n", nextBootState);
    // Written before the system is stopped. A failure to open the file is only printed, and the
    // reboot goes on.
    recordRebootCause(nextBootState);
    run("/bin/bootmode -u " + std::to_string(nextBootState));
    SetBootState(i2c, 0);
    // std::system returns when the script has ended, so the reset comes after the shutdown. The
    // I2C handle must stay open until then, as RebootHost still needs it.
    run("/etc/init.d/rcS K");
    RebootHost(i2c);

    NEXUS_Gpio_Close(line);
    NEXUS_I2c_Close(i2c);
    return 0;
}
