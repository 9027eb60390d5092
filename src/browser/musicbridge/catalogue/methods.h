#pragma once

/// Makes a script method of a library function, so that a class's methods are a table:
///
///     {"artist", "n", answers<sp_track_artist>}      // sp_artist *sp_track_artist(sp_track *, int)
///
/// The function's session and handle come from the object, its other arguments from the page, in their order.

#include "factory.h"

#include <tuple>

/// 28 characters of Base64; empty for null.
std::string imageIdText(const uint8_t *id);
/// The link that the call's first argument names. Throws when it is none, or there is no session yet.
Created<sp_link> linkOf(jspp::function_context &call);

namespace methods {

/// Converts to the text for the length of a call.
struct Text {
    std::string text;
    operator const char *() const { return text.c_str(); }
};

template <class T, class Self>
auto argument(Self &self, jspp::function_context &call, int &next)
{
    if constexpr (std::is_same_v<T, sp_session *>)
        return self.getSession();
    else if constexpr (std::is_same_v<T, const char *>)
        return Text{call.string(next++)};
    else if constexpr (std::is_pointer_v<T>)
        return self.handle();
    else if constexpr (std::is_same_v<T, bool>)
        return call.boolean(next++);
    else
        return truncated<T>(call.number(next++));
}

template <class Result, class... Arguments, class Self>
Result invoke(Result (*function)(Arguments...), Self &self, jspp::function_context &call)
{
    int next = 0;
    // Braces evaluate from left to right, so the page hears of its first mistake.
    const std::tuple<decltype(argument<Arguments>(self, call, next))...> arguments{
        argument<Arguments>(self, call, next)...};
    return std::apply(function, arguments);
}

template <class T>
void answer(jspp::function_context &call, T value)
{
    if constexpr (std::is_same_v<T, bool>)
        call.return_boolean(value);
    else if constexpr (std::is_same_v<T, const char *>)
        call.return_string(value ? value : "");
    else if constexpr (std::is_same_v<T, const uint8_t *>)
        call.return_string(imageIdText(required(value)));
    else if constexpr (std::is_pointer_v<T>)
        call.return_interface(wrap(value));
    else
        call.return_number(double(value));
}

} // namespace methods

/// The page gets the function's result; a handle as a new wrapper.
template <auto function, class Self>
void answers(Self &self, jspp::function_context &call)
{
    methods::answer(call, methods::invoke(function, self, call));
}

/// The same for a function that hands out a reference.
template <auto function, auto release, class Self>
void creates(Self &self, jspp::function_context &call)
{
    call.return_interface(adopt(methods::invoke(function, self, call), release));
}

/// The page gets nothing, not even an error code.
template <auto function, class Self>
void performs(Self &self, jspp::function_context &call)
{
    methods::invoke(function, self, call);
}

/// Pages may call "release", but a wrapper is released when they let go of it.
template <class Self>
void releaseDummy(Self &, jspp::function_context &)
{
}
