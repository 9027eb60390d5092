/*
 * Unpacks the page's arguments, writes a member's answer into the engine's value, and turns C++
 * exceptions into codes that the engine understands. The readers go through `argument`, which
 * checks count and type, and the writers through `return_value`, which sets value and code
 * together. Whatever a reader throws ends in `guarded`, which the engine's entry points wrap
 * around their work.
 */
#include "contexts.h"

#include "interface.h"
#include "objectmanager.h"
#include "values.h"

namespace jspp {

using __detail::g_objects;

const jsplugin_value &parameter_context::argument(int n, jsplugin_type type, const char *complaint) const
{
    // Counting starts at 0: with one argument, n = 1 throws.
    if (n >= argument_count)
        throw std::runtime_error("Not enough arguments");
    if (argument_values[n].type != type)
        throw std::runtime_error(complaint);
    return argument_values[n];
}

bool parameter_context::boolean(int n) const
{
    return argument(n, JSP_TYPE_BOOLEAN, "Not a boolean").boolean;
}

double parameter_context::number(int n) const
{
    return argument(n, JSP_TYPE_NUMBER, "Not a number").number;
}

std::string parameter_context::string(int n) const
{
    return argument(n, JSP_TYPE_STRING, "Not a string").string;
}

object parameter_context::object(int n) const
{
    // `this_object` tells the new object which document it belongs to and which native object owns
    // it.
    return {argument(n, JSP_TYPE_PAGE_OBJECT, "Not an object").object, this_object};
}

opera::shared_ptr<interface> parameter_context::native(int n) const
{
    if (auto found = g_objects.native_of(argument(n, JSP_TYPE_PLUGIN_OBJECT, "Not an interface").object))
        return found;
    throw std::runtime_error("Not a jspp interface");
}

void result_context::return_value(const jsplugin_value &value, bool keep)
{
    *result_value = value;
    // The code is also the mark that there is an answer. Until it is set, `has_result` is false
    // and a method call reports no value.
    code = keep ? JSP_GET_VALUE_CACHE : JSP_GET_VALUE;
}

void result_context::return_number(double number)
{
    return_value(number_value(number));
}

void result_context::return_boolean(bool flag)
{
    return_value(boolean_value(flag));
}

void result_context::return_string(const std::string &text)
{
    // The caller's string may be gone before the engine reads the value, so the value refers to
    // text that `g_objects` keeps.
    return_value(text_value(g_objects.keep_text(this_object, text)));
}

void result_context::return_js_expression(const std::string &text)
{
    return_value(text_value(g_objects.keep_text(this_object, text), JSP_TYPE_EXPRESSION));
}

void result_context::return_interface(const opera::shared_ptr<interface> &native, bool keep)
{
    if (native)
        return_value({JSP_TYPE_PLUGIN_OBJECT, {native->create_object(this_object)}}, keep);
    else
        return_null();
}

void result_context::return_object(const object &held)
{
    if (held)
        return_value({JSP_TYPE_PAGE_OBJECT, {held.handle()}});
    else
        return_null();
}

int guarded(jsplugin_obj *self, jsplugin_value *value, int exception_code, const std::function<int()> &work)
{
    // No exception may leave through the engine's callbacks. If `number(0)` meets a string, for
    // example, the value becomes the text "Not a number" and the exception code is returned. The
    // text replaces any answer that the work had already written.
    try {
        return work();
    } catch (const std::exception &error) {
        *value = text_value(g_objects.keep_text(self, error.what()));
    } catch (...) {
        *value = text_value("JSPP: Unknown exception type");
    }
    return exception_code;
}

} // namespace jspp
