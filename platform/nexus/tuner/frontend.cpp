/*
 * Implements the C calls for frontends on top of Demodulator, reached through handles. Acquiring
 * claims a free frontend, tuning stores the settings and starts the demodulator, and a status
 * joins the stored settings with the present reception. The type of the stored settings tells
 * which modulation was tuned, so it also decides which status call gets an answer. Releasing stops
 * the frontend and forgets the settings.
 */
#include <nexus/frontend.h>

#include "calls/fixtures.h"
#include "tuner/demodulator.h"

#include <nexus/platform.h>

#include <atomic>
#include <variant>

using namespace velmo;
using namespace velmo::nexus;

namespace {

/// A demodulator with what its holder has told it.
class Frontend : public Demodulator {
public:
    using Demodulator::Demodulator;
    using Settings = std::variant<std::monostate, NEXUS_FrontendVsbSettings, NEXUS_FrontendQamSettings>;

    Settings settings() const
    {
        const std::lock_guard lock(m_mutex);
        return m_settings;
    }

    void keep(const Settings &settings)
    {
        const std::lock_guard lock(m_mutex);
        m_settings = settings;
    }

    std::atomic<bool> acquired = false;

private:
    // Guards m_settings alone; the demodulator has a private lock of its own with the same name.
    mutable std::mutex m_mutex;
    Settings m_settings;
};

template <class Settings>
NEXUS_Error tune(NEXUS_FrontendHandle handle, air::Modulation modulation, const Settings *settings)
{
    const auto frontend = handles::find<Frontend>(handle);
    // Frequency 0 means rest to the demodulator, so nobody can tune to it.
    if (!frontend || !settings || settings->frequency == 0)
        return NEXUS_INVALID_PARAMETER;
    // The old lock must not be seen together with the new settings.
    frontend->stop();
    // Kept before the tune, so that a lock callback that asks for the status already finds the
    // settings it belongs to.
    frontend->keep(*settings);
    frontend->tune(modulation, settings->frequency, settings->lockCallback);
    return NEXUS_SUCCESS;
}

template <class Status>
NEXUS_Error getStatus(NEXUS_FrontendHandle handle, Status *status)
{
    *status = {};
    const auto frontend = handles::find<Frontend>(handle);
    const Frontend::Settings kept = frontend ? frontend->settings() : Frontend::Settings();
    // Null for an unknown handle, for a frontend that isn't tuned, and for one tuned with the
    // other modulation: a QAM status after a VSB tune gives NEXUS_INVALID_PARAMETER. The pointer
    // leads into the copy, so a new tune can't change what it shows.
    const auto *settings = std::get_if<decltype(status->settings)>(&kept);
    if (!settings)
        return NEXUS_INVALID_PARAMETER;
    *status = {frontend->reception(), *settings};
    return NEXUS_SUCCESS;
}

} // namespace

NEXUS_FrontendHandle velmo::nexus::makeFrontend(unsigned index)
{
    // Only the variable's presence counts; an empty value turns the frontends off as well.
    if (std::getenv("NEXUS_NO_FRONTENDS"))
        return nullptr;
    return handles::add<NEXUS_FrontendHandle>(std::make_shared<Frontend>(index));
}

void NEXUS_Frontend_GetCapabilities(NEXUS_FrontendHandle frontend, NEXUS_FrontendCapabilities *capabilities)
{
    *capabilities = {};
    capabilities->vsb = capabilities->qam = handles::find<Frontend>(frontend) != nullptr;
}

void NEXUS_Frontend_GetDefaultAcquireSettings(NEXUS_FrontendAcquireSettings *settings)
{
    *settings = {};
}

NEXUS_FrontendHandle NEXUS_Frontend_Acquire(const NEXUS_FrontendAcquireSettings *settings)
{
    NEXUS_PlatformConfiguration platform;
    NEXUS_Platform_GetConfiguration(&platform);
    const bool byIndex = settings && settings->mode == NEXUS_FrontendAcquireMode_eByIndex;
    for (const NEXUS_FrontendHandle handle : platform.frontend) {
        const auto frontend = handles::find<Frontend>(handle);
        // The index is compared before the exchange, which would otherwise mark frontends that the
        // caller didn't ask for. Of two callers at once, only the one that gets the old false back
        // has the frontend.
        if (frontend && (!byIndex || frontend->index() == settings->index) &&
            !frontend->acquired.exchange(true))
            return handle;
    }
    return nullptr;
}

void NEXUS_Frontend_Release(NEXUS_FrontendHandle handle)
{
    if (const auto frontend = handles::find<Frontend>(handle)) {
        frontend->stop();
        frontend->keep({});
        // Comes last, because from here on another caller may acquire and tune it, and a stop()
        // after that would end the new tune.
        frontend->acquired = false;
    }
}

NEXUS_Error NEXUS_Frontend_GetUserParameters(NEXUS_FrontendHandle handle,
                                             NEXUS_FrontendUserParameters *parameters)
{
    const auto frontend = handles::find<Frontend>(handle);
    *parameters = {frontend ? frontend->index() : 0};
    // Index 0 can also be that of a real frontend, so only the result tells that the handle was
    // unknown.
    return frontend ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

void NEXUS_Frontend_GetDefaultVsbSettings(NEXUS_FrontendVsbSettings *settings)
{
    *settings = {};
}

void NEXUS_Frontend_GetDefaultQamSettings(NEXUS_FrontendQamSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_Frontend_TuneVsb(NEXUS_FrontendHandle frontend, const NEXUS_FrontendVsbSettings *settings)
{
    return tune(frontend, air::Modulation::Vsb, settings);
}

NEXUS_Error NEXUS_Frontend_TuneQam(NEXUS_FrontendHandle frontend, const NEXUS_FrontendQamSettings *settings)
{
    return tune(frontend, air::Modulation::Qam, settings);
}

NEXUS_Error NEXUS_Frontend_GetVsbStatus(NEXUS_FrontendHandle frontend, NEXUS_FrontendVsbStatus *status)
{
    return getStatus(frontend, status);
}

NEXUS_Error NEXUS_Frontend_GetQamStatus(NEXUS_FrontendHandle frontend, NEXUS_FrontendQamStatus *status)
{
    return getStatus(frontend, status);
}
