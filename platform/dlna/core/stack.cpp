/*
 * Carries the stack's public calls over to the loop's thread. The stack counts as initialised
 * while the network has settings: whileInitialized runs its task only then, and otherwise returns
 * eInvalidState. As loop::call waits, the callers' pointers and locals stay valid for the tasks.
 */
#include "loop.h"
#include "network.h"

using namespace velmo::bdlna;

namespace {

int whileInitialized(const std::function<void(Network &)> &task)
{
    int result = BDlna_Error_eInvalidState;
    loop::call([&] {
        if (Network::instance().settings) {
            task(Network::instance());
            result = BDlna_Error_eSuccess;
        }
    });
    return result;
}

} // namespace

void BDlna_GetDefaultOpenSettings(BDlna_OpenSettings *settings)
{
    *settings = {};
}

int BDlna_Initialize(const BDlna_OpenSettings *settings)
{
    int result = BDlna_Error_eInvalidState;
    loop::call([&] {
        if (!Network::instance().settings) {
            Network::instance().settings = *settings;
            result = BDlna_Error_eSuccess;
        }
    });
    return result;
}

int BDlna_Start()
{
    return whileInitialized([](Network &network) { network.start(); });
}

int BDlna_GetSettings(BDlna_OpenSettings *settings)
{
    return whileInitialized([&](Network &network) {
        *settings = *network.settings;
        // The interfaces in use replace those asked for, so a list given empty may come back
        // filled.
        settings->interfaces = network.interfaces();
    });
}

int BDlna_Stop()
{
    return whileInitialized([](Network &network) {
        // Without waiting, too, the caller hears whether the stack is initialised. If it no longer
        // is when the posted task runs, stop finds nothing left to close.
        if (network.settings->waitOnStop)
            network.stop();
        else
            loop::post([&network] { network.stop(); });
    });
}

void BDlna_Uninitialize()
{
    whileInitialized([](Network &network) {
        network.stop();
        network.settings.reset();
    });
}
