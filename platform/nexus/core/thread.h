#pragma once

#include <pthread.h>
#include <thread>

namespace velmo::nexus {

/// A thread that shows in debuggers and in top under a name of at most 15 characters.
template <class Function>
std::thread startThread(const char *name, Function function)
{
    return std::thread([name, function = std::move(function)]() mutable {
        pthread_setname_np(pthread_self(), name);
        function();
    });
}

} // namespace velmo::nexus
