/*
 * Implements the kernel interface's events, mutexes, sleep and memory calls on the standard
 * library. Events and mutexes live in the handle table; each call looks its handle up first, and
 * an unknown one gives an error or, in calls that return nothing, is ignored. An event carries a
 * flag and a condition variable, so that setting or closing it wakes the threads that wait.
 */
#include <nexus/bkni.h>

#include "core/handles.h"

#include <condition_variable>
#include <cstring>
#include <mutex>
#include <thread>

using namespace velmo::nexus;

namespace {

struct Event : Object {
    void set(bool value)
    {
        const std::lock_guard lock(mutex);
        isSet = value;
        changed.notify_all();
    }

    // Wakes the waiting threads, which would otherwise sleep on for an event that nobody can set
    // any more.
    void close() override
    {
        const std::lock_guard lock(mutex);
        closed = true;
        changed.notify_all();
    }

    std::mutex mutex;
    std::condition_variable changed;
    bool isSet = false;
    bool closed = false;
};

// Wraps the standard mutex as an Object, so that it can be kept in the handle table.
struct Mutex : Object {
    std::mutex mutex;
};

} // namespace

BERR_Code BKNI_CreateEvent(BKNI_EventHandle *event)
{
    *event = handles::add<BKNI_EventHandle>(std::make_shared<Event>());
    return BERR_SUCCESS;
}

void BKNI_DestroyEvent(BKNI_EventHandle event)
{
    handles::close<Event>(event);
}

void BKNI_SetEvent(BKNI_EventHandle handle)
{
    if (const auto event = handles::find<Event>(handle))
        event->set(true);
}

void BKNI_ResetEvent(BKNI_EventHandle handle)
{
    if (const auto event = handles::find<Event>(handle))
        event->set(false);
}

BERR_Code BKNI_WaitForEvent(BKNI_EventHandle handle, int milliseconds)
{
    const auto event = handles::find<Event>(handle);
    if (!event)
        return BERR_INVALID_PARAMETER;
    std::unique_lock lock(event->mutex);
    const auto ended = [&] { return event->isSet || event->closed; };
    // A negative time waits without limit, zero just looks at the flag, and a positive one waits
    // at most that long.
    if (milliseconds < 0)
        event->changed.wait(lock, ended);
    else if (milliseconds > 0)
        event->changed.wait_for(lock, std::chrono::milliseconds(milliseconds), ended);
    // The flag comes first: an event that was set and then closed still counts as a success.
    if (!event->isSet)
        return event->closed ? BERR_INVALID_PARAMETER : BERR_TIMEOUT;
    // Taking the event resets it, so one set lets one waiter through; the others wake, find the
    // flag cleared and wait on. Two sets before a wait count as one.
    event->isSet = false;
    return BERR_SUCCESS;
}

BERR_Code BKNI_CreateMutex(BKNI_MutexHandle *mutex)
{
    *mutex = handles::add<BKNI_MutexHandle>(std::make_shared<Mutex>());
    return BERR_SUCCESS;
}

void BKNI_DestroyMutex(BKNI_MutexHandle mutex)
{
    handles::close<Mutex>(mutex);
}

BERR_Code BKNI_AcquireMutex(BKNI_MutexHandle handle)
{
    const auto mutex = handles::find<Mutex>(handle);
    if (!mutex)
        return BERR_INVALID_PARAMETER;
    // Not recursive: the thread that holds it must not acquire it again, and the same thread must
    // release it.
    mutex->mutex.lock();
    return BERR_SUCCESS;
}

void BKNI_ReleaseMutex(BKNI_MutexHandle handle)
{
    if (const auto mutex = handles::find<Mutex>(handle))
        mutex->mutex.unlock();
}

void BKNI_Sleep(unsigned milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void *BKNI_Memset(void *memory, int value, size_t size)
{
    return std::memset(memory, value, size);
}

void *BKNI_Memcpy(void *destination, const void *source, size_t size)
{
    return std::memcpy(destination, source, size);
}
