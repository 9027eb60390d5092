#include <psip/psip.h>

#include "stationguide.h"

#include <pthread.h>

#include <algorithm>
#include <memory>
#include <thread>
#include <utility>

using namespace velmo::psip;

namespace {

/// What a handle stands for: a thread that runs one query after the other.
class Instance {
public:
    /// Fills its outputs, and answers whether it had all to fill them with.
    using Query = std::function<bool(StationGuide &)>;

    Instance(const B_PSIP_Settings &settings, B_PSIP_CollectionFunction collect, void *context)
        : receiver(collect, context), m_guide(receiver, settings)
    {
    }

    B_Error start()
    {
        const std::lock_guard lock(m_mutex);
        if (m_started || m_thread.joinable())
            return B_ERROR_INVALID_PARAMETER;
        m_started = true;
        m_thread = std::thread([this] { work(); });
        pthread_setname_np(m_thread.native_handle(), "psip");
        return B_ERROR_SUCCESS;
    }

    void stop()
    {
        std::unique_lock lock(m_mutex);
        m_started = false;
        receiver.cancel();
        m_changed.notify_all();
        std::thread thread = std::move(m_thread);
        lock.unlock();
        if (thread.joinable())
            thread.join();
    }

    B_Error post(const B_PSIP_ApiSettings &settings, Query query)
    {
        const std::lock_guard lock(m_mutex);
        if (!m_started || m_query)
            return B_ERROR_INVALID_PARAMETER;
        m_settings = settings;
        m_query = std::move(query);
        receiver.begin(Receiver::Milliseconds(settings.timeout));
        m_changed.notify_all();
        return B_ERROR_SUCCESS;
    }

    Receiver receiver;

private:
    void work()
    {
        for (;;) {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [this] { return m_query || !m_started; });
            if (!m_query)
                return;
            const B_PSIP_ApiSettings settings = m_settings;
            lock.unlock();
            const B_Error error = m_query(m_guide)         ? B_ERROR_SUCCESS
                                  : receiver.isCancelled() ? B_ERROR_CANCELLED
                                                           : B_ERROR_TIMEOUT;
            lock.lock();
            m_query = nullptr;
            lock.unlock();
            settings.dataReady(error, settings.dataReadyContext);
        }
    }

    StationGuide m_guide;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_started = false;
    B_PSIP_ApiSettings m_settings;
    Query m_query;
    std::thread m_thread;
};

struct Handles {
    std::mutex mutex;
    uintptr_t last = 0;
    std::map<B_PSIP_Handle, std::shared_ptr<Instance>> open;
};

Handles &handles()
{
    // Never destroyed: an owner may close its handle while the process exits.
    static Handles &all = *new Handles;
    return all;
}

std::shared_ptr<Instance> find(B_PSIP_Handle handle)
{
    const std::lock_guard lock(handles().mutex);
    const auto found = handles().open.find(handle);
    return found != handles().open.end() ? found->second : nullptr;
}

/// Has the library's thread read a value and hand it to `deliver`, which answers whether that was all, unless
/// the query is cancelled first.
template <class Read, class Deliver>
B_Error query(const B_PSIP_ApiSettings *settings, Read read, Deliver deliver)
{
    const auto instance = settings && settings->dataReady ? find(settings->handle) : nullptr;
    if (!instance)
        return B_ERROR_INVALID_PARAMETER;
    return instance->post(*settings, [=, &receiver = instance->receiver](StationGuide &guide) {
        const auto value = read(guide);
        return value && !receiver.isCancelled() && deliver(*value);
    });
}

template <class Character, size_t size>
void copyText(Character (&to)[size], const std::basic_string<Character> &text)
{
    size_t length = std::min(text.size(), size - 1);
    // Not within a character of UTF-8.
    while (sizeof(Character) == 1 && length < text.size() && length > 0 && (text[length] & 0xC0) == 0x80)
        --length;
    to[text.copy(to, length)] = 0;
}

} // namespace

void B_PSIP_GetDefaultSettings(B_PSIP_Settings *settings)
{
    *settings = {};
}

B_PSIP_Handle B_PSIP_Open(const B_PSIP_Settings *settings, B_PSIP_CollectionFunction collect, void *context)
{
    if (!settings || !collect)
        return nullptr;
    const std::lock_guard lock(handles().mutex);
    const auto handle = reinterpret_cast<B_PSIP_Handle>(++handles().last);
    handles().open[handle] = std::make_shared<Instance>(*settings, collect, context);
    return handle;
}

B_Error B_PSIP_Start(B_PSIP_Handle handle)
{
    const auto instance = find(handle);
    return instance ? instance->start() : B_ERROR_INVALID_PARAMETER;
}

void B_PSIP_Stop(B_PSIP_Handle handle)
{
    if (const auto instance = find(handle))
        instance->stop();
}

void B_PSIP_Close(B_PSIP_Handle handle)
{
    B_PSIP_Stop(handle);
    const std::lock_guard lock(handles().mutex);
    handles().open.erase(handle);
}

void B_PSIP_GetDefaultApiSettings(B_PSIP_ApiSettings *settings)
{
    *settings = {};
}

void B_PSIP_Cancel(const B_PSIP_ApiSettings *settings)
{
    if (const auto instance = settings ? find(settings->handle) : nullptr)
        instance->receiver.cancel();
}

B_Error B_PSIP_GetTime(const B_PSIP_ApiSettings *settings, uint32_t *gpsTime, uint32_t *summerTimeDay,
                       uint32_t *summerTimeHour, uint8_t *gpsOffset)
{
    const auto deliver = [=](const SystemTime &time) {
        *gpsTime = time.gps;
        *summerTimeDay = time.summerTimeDay;
        *summerTimeHour = time.summerTimeHour;
        *gpsOffset = time.gpsOffset;
        return true;
    };
    deliver({});
    return query(settings, std::mem_fn(&StationGuide::time), deliver);
}

B_Error B_PSIP_GetChannelList(const B_PSIP_ApiSettings *settings, B_PSIP_Channel *channels, uint16_t *count,
                              bool terrestrial)
{
    const uint16_t room = std::exchange(*count, 0);
    const auto read = [=](StationGuide &guide) { return guide.channels(terrestrial); };
    return query(settings, read, [=](const std::vector<VirtualChannel> &all) {
        for (const VirtualChannel &channel : all) {
            if (!channel.belongsInGuide || *count == room)
                continue;
            B_PSIP_Channel &record = channels[(*count)++];
            record.major = channel.major;
            record.minor = channel.minor;
            record.sourceId = channel.sourceId;
            record.programNumber = channel.programNumber;
            copyText(record.shortName, channel.shortName);
            copyText(record.extendedName, channel.longName);
        }
        return true;
    });
}

B_Error B_PSIP_GetProgram(const B_PSIP_ApiSettings *settings, const B_PSIP_Channel *channel,
                          B_PSIP_Program *programs, uint16_t *count, uint32_t from, uint32_t to)
{
    const uint16_t room = std::exchange(*count, 0);
    const auto read = [=, source = channel->sourceId, call = *settings](StationGuide &guide) {
        return guide.programmes(source, {from, to, call.guideTables, room, call.descriptions});
    };
    return query(settings, read, [=](const StationGuide::Plan &plan) {
        for (const StationGuide::Programme &programme : plan.programmes) {
            B_PSIP_Program &record = programs[(*count)++];
            record.start = programme.start;
            record.length = programme.length;
            record.eventId = programme.id;
            copyText(record.title, programme.title);
            copyText(record.description, programme.description);
            copyText(record.rating, programme.rating);
        }
        return plan.isWhole;
    });
}
