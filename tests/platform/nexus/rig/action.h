#pragma once

#include <nexus/types.h>

#include <atomic>
#include <functional>

namespace velmo::test {

/// A function as a callback of the chip, which counts the calls that have ended.
class Action {
public:
    explicit Action(std::function<void()> function = [] {}) : m_function(std::move(function)) {}

    operator NEXUS_CallbackDesc() { return {call, this}; }
    int calls() const { return m_calls; }

private:
    static void call(void *context, int)
    {
        auto &action = *static_cast<Action *>(context);
        action.m_function();
        ++action.m_calls;
    }

    std::function<void()> m_function;
    std::atomic<int> m_calls = 0;
};

} // namespace velmo::test
