#pragma once

/// How a member reads what the page gave it, and how it answers. On the engine's thread.

#include "base/numbers.h"
#include "object.h"

namespace jspp {

/// Nothing is converted: an argument that is missing or of another type throws.
class parameter_context {
public:
    parameter_context(jsplugin_obj *self, int count, const jsplugin_value *values)
        : this_object(self), argument_count(count), argument_values(values)
    {
    }
    parameter_context(const parameter_context &) = delete;

    int parameter_count() const { return argument_count; }
    bool boolean(int n) const;
    double number(int n) const;
    int integer(int n) const { return truncated<int>(number(n)); }
    std::string string(int n) const;
    jspp::object object(int n) const;

    template <class T>
    opera::shared_ptr<T> interface(int n) const
    {
        if (auto wanted = std::dynamic_pointer_cast<T>(native(n)))
            return wanted;
        throw std::runtime_error("Cannot dynamically cast to requested type");
    }

private:
    const jsplugin_value &argument(int n, jsplugin_type type, const char *complaint) const;
    opera::shared_ptr<jspp::interface> native(int n) const;

    jsplugin_obj *const this_object;
    const int argument_count;
    const jsplugin_value *const argument_values;
};

class result_context {
public:
    result_context(jsplugin_obj *self, jsplugin_value *result) : this_object(self), result_value(result) {}
    result_context(const result_context &) = delete;

    void return_number(double number);
    void return_boolean(bool flag);
    void return_string(const std::string &text);
    void return_js_expression(const std::string &text);
    void return_js_date(const std::string &text) { return_js_expression("new Date(" + text + ")"); }
    /// With `keep`, the page needn't ask for this name again. An empty pointer is null.
    void return_interface(const opera::shared_ptr<interface> &native, bool keep = false);
    /// Null unless it is valid.
    void return_object(const object &held);
    void return_null() { return_value({JSP_TYPE_NULL, {}}); }
    void return_undefined() { return_value({}); }
    void return_value(const jsplugin_value &value, bool keep = false);

    bool has_result() const { return code != JSP_GET_NO_VALUE; }
    jsplugin_getter_result getter_code() const { return code; }

private:
    jsplugin_obj *const this_object;
    jsplugin_value *const result_value;
    jsplugin_getter_result code = JSP_GET_NO_VALUE;
};

class function_context : public parameter_context, public result_context {
public:
    function_context(jsplugin_obj *self, int count, const jsplugin_value *values, jsplugin_value *result)
        : parameter_context(self, count, values), result_context(self, result)
    {
    }
};

/// Answers the code of the work. When that throws, it answers the other code, with the text in the value.
int guarded(jsplugin_obj *self, jsplugin_value *value, int exception_code, const std::function<int()> &work);

} // namespace jspp
