#pragma once

/// What the two modules share.

#include <cstdlib>

namespace velmo::dfbplane {

/// Which of the chip's compositor clients and input clients this process is.
inline unsigned clientId()
{
    constexpr unsigned browser = 1;
    const char *id = std::getenv("dfb_clientid");
    return id ? unsigned(std::atoi(id)) : browser;
}

/// Fills any slot of a module's table that has nothing to do: it answers DFB_OK, null or 0.
template <typename Result, typename... Arguments>
Result nothing(Arguments...)
{
    return Result();
}

} // namespace velmo::dfbplane
