/*
 * Keeps a queue of calls for each document and runs it at that document's poll. The mutex covers
 * only adding and taking: the calls run after it is released, so a page function may cause new
 * calls to be queued without a deadlock.
 */
#include "callbackmanager.h"

#include "base/logger.h"

namespace jspp::__detail {

callback_manager &g_callback_manager = *new callback_manager;

void callback_manager::_add_call_request(jsplugin_obj *root, const object &function,
                                         const call_parameters &parameters)
{
    const opera::MutexScopedLock lock(queue_mutex);
    // Its document may have unloaded since the caller looked.
    if (function.valid())
        pending_calls[root].emplace_back(function, parameters);
}

callback_manager::calls callback_manager::take_calls(jsplugin_obj *root)
{
    const opera::MutexScopedLock lock(queue_mutex);
    auto entry = pending_calls.extract(root);
    return entry ? std::move(entry.mapped()) : calls();
}

void callback_manager::dispatch_calls(jsplugin_obj *root)
{
    for (const auto &[function, parameters] : take_calls(root)) {
        // Caught for each call, so one that throws doesn't stop those behind it.
        try {
            function.call(parameters);
        } catch (const std::exception &error) {
            trace("callback_manager::dispatch_calls", error.what());
        }
    }
}

} // namespace jspp::__detail
