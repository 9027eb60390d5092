// DirectFB's input driver for the remote control, whose codes come from the chip's input router.

#include "module.h"

#include <nexus/inputclient.h>

#include <directfb.h>

extern "C" {
#include <core/input.h>
}

#include <cstdio>
#include <memory>

namespace velmo::dfbplane {

namespace {

/// The remote flips this bit at each new press.
constexpr uint32_t toggleBit = 0x8000;
/// A held key sends about twenty codes a second; every second one counts, after these.
constexpr int repeatsBeforeHeld = 8;

// The codes stand here without the toggle bit, which readCodes clears before the lookup:
// 0x800f841e and 0x800f041e both give DIKS_CURSOR_UP.
constexpr struct {
    uint32_t code;
    DFBInputDeviceKeySymbol symbol;
} keys[] = {
    {0x800f041e, DIKS_CURSOR_UP},    {0x800f041f, DIKS_CURSOR_DOWN}, {0x800f0420, DIKS_CURSOR_LEFT},
    {0x800f0421, DIKS_CURSOR_RIGHT}, {0x800f0422, DIKS_OK},          {0x800f0423, DIKS_ESCAPE},
    {0x800f040d, DIKS_HOME},         {0x800f040f, DIKS_TAB},         {0x800f040c, DIKS_POWER},
};

/// Lives on the input client's thread once it is open.
struct Remote {
    ~Remote() { NEXUS_InputClient_Release(client); }

    // Takes one code at a time until none is left or a call fails, so codes that pile up behind
    // one callback are all handled. A new press sets repeats to 0 and strikes at once; repeats 1
    // to 7 are dropped, then 8, 10, 12 and so on strike. At twenty codes a second that is a pause
    // of about 0.4 seconds, then ten strikes a second.
    void readCodes()
    {
        NEXUS_InputRouterCode code;
        unsigned count = 0;
        while (NEXUS_InputClient_GetCodes(client, &code, 1, &count) == NEXUS_SUCCESS && count > 0) {
            repeats = code.repeat ? repeats + 1 : 0;
            if (repeats == 0 || (repeats >= repeatsBeforeHeld && repeats % 2 == 0))
                strike(code.code & ~toggleBit);
        }
    }

    /// The remote doesn't say when a key comes up.
    void strike(uint32_t code) const
    {
        // Press and release go out together, so a held key reaches DirectFB as a series of full
        // strokes. A code that isn't in the table sends nothing.
        for (const auto &key : keys) {
            if (key.code != code)
                continue;
            for (const DFBInputEventType type : {DIET_KEYPRESS, DIET_KEYRELEASE}) {
                DFBInputEvent event{};
                event.type = type;
                event.flags = DIEF_KEYSYMBOL;
                event.key_symbol = key.symbol;
                dfb_input_dispatch(device, &event);
            }
        }
    }

    CoreInputDevice *device = nullptr;
    const NEXUS_InputClientHandle client = NEXUS_InputClient_Acquire(clientId());
    int repeats = 0;
};

DFBResult openDevice(CoreInputDevice *device, unsigned, InputDeviceInfo *info, void **driverData)
{
    auto remote = std::make_unique<Remote>();
    if (!remote->client)
        return DFB_BUSY;
    remote->device = device;

    info->prefered_id = DIDID_REMOTE;
    info->desc.type = DIDTF_REMOTE;
    info->desc.caps = DICAPS_KEYS;
    // Events carry a symbol and no key code, so there is no range to give.
    info->desc.min_keycode = info->desc.max_keycode = -1;
    std::snprintf(info->desc.name, sizeof info->desc.name, "Remote control");

    NEXUS_InputClientSettings settings;
    NEXUS_InputClient_GetSettings(remote->client, &settings);
    // The callback keeps a bare pointer to the Remote, which must therefore stay alive until the
    // client is released. Codes can arrive as soon as these settings are in force, so device has
    // to be set before.
    settings.codeAvailable = {[](void *context, int) { static_cast<Remote *>(context)->readCodes(); },
                              remote.get()};
    NEXUS_InputClient_SetSettings(remote->client, &settings);
    *driverData = remote.release();
    return DFB_OK;
}

InputDriverFuncs driverFunctions()
{
    InputDriverFuncs driver{};
    driver.GetAvailable = [] { return 1; };
    driver.GetDriverInfo = [](InputDriverInfo *info) {
        std::snprintf(info->name, sizeof info->name, "Nexus input client");
    };
    driver.OpenDevice = openDevice;
    // Ends the ownership that openDevice passed on through driverData.
    driver.CloseDevice = [](void *remote) { delete static_cast<Remote *>(remote); };
    driver.GetCapability = nothing;
    driver.Suspend = driver.Resume = driver.StopHotplug = nothing;
    return driver;
}

[[gnu::constructor]] void registerModule()
{
    // Static, since it is registered by its address and must outlive this call.
    static const InputDriverFuncs driver = driverFunctions();
    direct_modules_register(&dfb_input_modules, DFB_INPUT_DRIVER_ABI_VERSION, "remote", &driver);
}

} // namespace

} // namespace velmo::dfbplane
