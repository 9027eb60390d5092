#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <sstream>
#include <stdexcept>

/// A page's number as a 32-bit integer: towards zero, and no further than the type goes. NaN is 0.
template <class Integer>
Integer truncated(double number)
{
    using Limits = std::numeric_limits<Integer>;
    return std::isnan(number) ? 0 : Integer(std::clamp<double>(number, Limits::min(), Limits::max()));
}

/// The integer that the text begins with.
template <class Integer>
Integer lexical_cast(const std::string &text)
{
    Integer value;
    if (!(std::istringstream(text) >> value))
        throw std::runtime_error("bad_lexical_cast");
    return value;
}
