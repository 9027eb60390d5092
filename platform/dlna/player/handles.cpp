// The player's and the devices' handles, and what can be told of them without asking a server.

#include "handles.h"

#include "core/handle.h"
#include "core/loop.h"
#include "player.h"

#include <mutex>
#include <utility>

using namespace velmo::bdlna;

namespace {

// In seconds, for a refresh period of zero or less.
constexpr int defaultSearchPeriod = 60;

/// Apart from the player, so that no caller waits while the kit's thread reads a long answer.
struct Handles {
    // Guards all fields below. It can't be locked twice by one thread, so a task given to
    // withPlayer() must not call anything that locks it.
    std::mutex mutex;
    BDlna_DmpHandle dmp = nullptr;
    BDlna_DmpSettings settings;
    // By UDN, the servers last reported as present; new device handles are made from these.
    std::map<std::string, std::shared_ptr<const Description>> present;
    // An entry stays when its server leaves, so the last description can be read until the handle
    // is destroyed.
    std::map<BUPnPRemoteDevice *, std::shared_ptr<const Description>> devices;
};

// Not deleted, so that a thread still calling while the process ends finds a live mutex.
Handles &handles = *new Handles;
/// On the kit's thread.
Player *player = nullptr;

Player::Listener reportToCallbacks()
{
    // Changes the state under the lock and returns a copy of the settings, so that the callbacks
    // run without the lock. Otherwise one that calls BDlna_Dmp_CreateDevice() would wait for
    // itself.
    const auto update = [](const std::function<void()> &change) {
        const std::lock_guard lock(handles.mutex);
        change();
        return handles.settings;
    };
    return {
        [=](const Description &server) {
            const std::string &udn = server.info.udn;
            bool isNew = false;
            const auto settings = update([&] {
                // A new object rather than a change to the old one, which other threads may be
                // reading without the lock.
                const auto description = std::make_shared<const Description>(server);
                // True only for a UDN that wasn't there; a server whose description has merely
                // changed isn't announced as added again.
                isNew = handles.present.insert_or_assign(udn, description).second;
                for (auto &[device, known] : handles.devices) {
                    if (known->info.udn == udn)
                        known = description;
                }
            });
            if (isNew && settings.serverAdded)
                settings.serverAdded(settings.context, udn.c_str());
        },
        [=](const std::string &udn) {
            if (const auto settings = update([&] { handles.present.erase(udn); }); settings.serverRemoved)
                settings.serverRemoved(settings.context, udn.c_str());
        },
        [=](const std::string &udn, const char *service, const char *variable) {
            // Changes nothing and only fetches the settings under the lock.
            if (const auto settings = update([] {}); settings.propertyChanged)
                settings.propertyChanged(settings.context, udn.c_str(), service, variable);
        },
    };
}

int withPlayer(BDlna_DmpHandle dmp, const std::function<void()> &task)
{
    const std::lock_guard lock(handles.mutex);
    // Null needs its own check, as it would equal the stored handle while there is no player.
    if (!dmp || dmp != handles.dmp)
        return BDlna_Error_eInvalidHandle;
    task();
    return BDlna_Error_eSuccess;
}

int withDevice(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device,
               const std::function<void(const Description &)> &task)
{
    // Both checks lock and unlock by themselves, and the task runs without the lock. The shared
    // pointer keeps the description alive even if another thread destroys the device meanwhile.
    const auto description = describe(device);
    if (!description || !isPlayer(dmp))
        return BDlna_Error_eInvalidHandle;
    task(*description);
    return BDlna_Error_eSuccess;
}

Server *findServer(const std::string &udn)
{
    return player ? player->find(udn) : nullptr;
}

} // namespace

namespace velmo::bdlna {

bool isPlayer(BDlna_DmpHandle dmp)
{
    return withPlayer(dmp, [] {}) == BDlna_Error_eSuccess;
}

std::shared_ptr<const Description> describe(BUPnPRemoteDevice *device)
{
    const std::lock_guard lock(handles.mutex);
    const auto found = handles.devices.find(device);
    return found == handles.devices.end() ? nullptr : found->second;
}

std::future<Answer> ask(BUPnPRemoteDevice *device, const BUPnPAction &action)
{
    // Shared, because the callbacks that hold it must be copyable and a promise isn't.
    const auto answer = std::make_shared<std::promise<Answer>>();
    std::future<Answer> answered = answer->get_future();
    const auto description = describe(device);
    // On the kit's thread, waiting for the future would block the very loop that has to bring the
    // answer, so the call is refused at once.
    if (!description || loop::isCurrent()) {
        answer->set_value({description ? BDlna_Error_eInvalidState : BDlna_Error_eInvalidHandle});
        return answered;
    }
    // The server is looked up only on the kit's thread and by its UDN, since it may have left, or
    // be seen at another address, by the time this runs.
    loop::post([description, action, answer] {
        if (Server *server = findServer(description->info.udn))
            server->invoke(action, [answer](Answer result) { answer->set_value(std::move(result)); });
        else
            answer->set_value({BDlna_Error_eUnreachable});
    });
    return answered;
}

} // namespace velmo::bdlna

void BDlna_Dmp_GetDefaultSettings(BDlna_DmpSettings *settings)
{
    *settings = {};
}

BDlna_DmpHandle BDlna_Dmp_Create(const BDlna_DmpSettings *settings)
{
    BDlna_DmpHandle dmp = nullptr;
    loop::call([&] {
        Network &network = Network::instance();
        // There is one player at a time; a second call gets null until the first is destroyed.
        if (player || !network.settings)
            return;
        {
            // The block releases the lock before the player starts, because its listener takes the
            // same lock. The settings are in place by then for the first report.
            const std::lock_guard lock(handles.mutex);
            handles.dmp = dmp = newHandle<BDlna_Dmp>();
            handles.settings = *settings;
        }
        const int period = network.settings->refreshPeriod;
        player = new Player(period > 0 ? period : defaultSearchPeriod, reportToCallbacks());
        network.add(player);
    });
    return dmp;
}

int BDlna_Dmp_GetSettings(BDlna_DmpHandle dmp, BDlna_DmpSettings *settings)
{
    return withPlayer(dmp, [&] { *settings = handles.settings; });
}

int BDlna_Dmp_SetSettings(BDlna_DmpHandle dmp, const BDlna_DmpSettings *settings)
{
    int result = 0;
    // The callbacks run on the kit's thread too, so when this returns no other thread is halfway
    // through one with the old settings.
    loop::call([&] { result = withPlayer(dmp, [&] { handles.settings = *settings; }); });
    return result;
}

void BDlna_Dmp_Destroy(BDlna_DmpHandle dmp)
{
    loop::call([&] {
        const auto forget = [] {
            handles.dmp = nullptr;
            handles.settings = {};
            handles.devices.clear();
        };
        // The handle becomes invalid first, so that other threads are turned away before the
        // player is taken apart.
        if (withPlayer(dmp, forget) != BDlna_Error_eSuccess)
            return;
        // Without the lock, as the player reports removals when it leaves an interface and the
        // listener locks again. The settings are already empty, so no callback is called.
        Network::instance().remove(player);
        // The pointer is null before the destructor runs, so findServer() can't return anything
        // from a half destroyed player.
        delete std::exchange(player, nullptr);
    });
}

void BDlna_Dmc_RemoveAllDevices()
{
    // The caller doesn't wait for this. If the player is destroyed first, nothing happens.
    loop::post([] {
        if (player)
            player->forgetServers();
    });
}

void BDlna_Dmc_SearchDevices()
{
    loop::post([] {
        if (player)
            player->search();
    });
}

BUPnPRemoteDevice *BDlna_Dmp_CreateDevice(const char *udn)
{
    const std::lock_guard lock(handles.mutex);
    const auto found = handles.present.find(udn ? udn : "");
    if (found == handles.present.end())
        return nullptr;
    // A second call for the same server makes another handle, which shares the description and is
    // destroyed separately.
    return handles.devices.emplace(newHandle<BUPnPRemoteDevice>(), found->second).first->first;
}

void BDlna_Dmp_DestroyDevice(BUPnPRemoteDevice *device)
{
    const std::lock_guard lock(handles.mutex);
    handles.devices.erase(device);
}

int BDlna_Dmp_GetDeviceInfo(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, BUPnPDeviceInfo *info)
{
    return withDevice(dmp, device, [&](const Description &server) { *info = server.info; });
}

int BDlna_Dmp_GetDeviceIpAddress(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, char *buffer, size_t size)
{
    // A longer address is cut and still ends in a null: a size of 8 leaves room for 7 characters.
    // The result doesn't tell of the cut.
    return withDevice(dmp, device,
                      [&](const Description &server) { g_strlcpy(buffer, server.address.c_str(), size); });
}

int BDlna_Dmp_GetIconCount(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned *count)
{
    return withDevice(dmp, device, [&](const Description &server) { *count = server.info.icons.size(); });
}

int BDlna_Dmp_GetDeviceIconInfo(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned index,
                                BUPnPIconInfo *icon)
{
    BUPnPDeviceInfo info;
    // With 2 icons, index 2 is refused with the same error as a stale handle, and the icon stays
    // untouched.
    if (BDlna_Dmp_GetDeviceInfo(dmp, device, &info) != BDlna_Error_eSuccess || index >= info.icons.size())
        return BDlna_Error_eInvalidHandle;
    *icon = info.icons[index];
    return BDlna_Error_eSuccess;
}

int BDlna_Dmp_SubscribeServer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device)
{
    // Success only says that both handles were valid; the subscription itself follows later, if
    // the server is still there.
    return withDevice(dmp, device, [](const Description &description) {
        loop::post([udn = description.info.udn] {
            if (Server *server = findServer(udn))
                server->subscribe();
        });
    });
}
