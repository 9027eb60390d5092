#pragma once

/// The engine's values.

#include <browserengine/jsplugin.h>

namespace jspp {

inline jsplugin_value number_value(double number)
{
    jsplugin_value value = {JSP_TYPE_NUMBER, {}};
    value.number = number;
    return value;
}

inline jsplugin_value boolean_value(bool flag)
{
    jsplugin_value value = {JSP_TYPE_BOOLEAN, {}};
    value.boolean = flag;
    return value;
}

inline jsplugin_value text_value(const char *text, jsplugin_type type = JSP_TYPE_STRING)
{
    jsplugin_value value = {type, {}};
    value.string = text;
    return value;
}

} // namespace jspp
