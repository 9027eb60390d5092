/*
 * Serves native lists to a page through the getters and setters of `interface`. The constructor
 * registers `length`, `item` and the handler for all other names, and these lead to one bounds
 * check in `at`. The lambdas capture `this`, which holds because `interface` can't be copied and
 * the lambdas die with the object.
 */
#pragma once

/// Lists that a page reads by `length`, `item(i)` and `[i]`. They are filled before they are handed out.

#include "interface.h"

namespace jspp {

template <class Element, class Index = int>
class array : public interface {
public:
    explicit array(const char *out_of_range = "Invalid index") : complaint(out_of_range)
    {
        _attribute_get("length", [this](result_context &result) { result.return_number(elements.size()); });
        // A method call gives its index as a number and `[i]` gives it as text, so there are two
        // `at` overloads.
        _function(
            "item", [this](function_context &call) { give(at(call.integer(0)), call); }, "n");
        _index_get([this](const std::string &name, result_context &result) { give(at(name), result); });
    }

    std::vector<Element> elements;

protected:
    // A name that isn't a number makes the cast throw, and the page gets that as an exception.
    Element &at(const std::string &name) { return at(lexical_cast<Index>(name)); }

    Element &at(unsigned position)
    {
        // The index is unsigned here, so an `item(-1)` arrives as 4294967295 and fails this one
        // test. With three elements, 2 passes and 3 throws.
        if (position >= elements.size())
            throw std::runtime_error(complaint);
        return elements[position];
    }

private:
    static void give(double number, result_context &result) { result.return_number(number); }
    static void give(const std::string &text, result_context &result) { result.return_string(text); }
    static void give(const opera::shared_ptr<interface> &native, result_context &result)
    {
        result.return_interface(native);
    }

    // Only the pointer is kept, so the text must outlive the array, as a literal does.
    const char *const complaint;
};

/// A page may overwrite its elements.
class number_array : public array<double, unsigned> {
public:
    number_array(const int *numbers, int count) : array("Out of bounds array access")
    {
        elements.assign(numbers, numbers + count);
        _index_set([this](const std::string &name, parameter_context &value) {
            // The index is checked before the value. Assigning never lengthens the list: at a
            // length of 3, writing to `[3]` throws.
            double &element = at(name);
            element = value.number(0);
        });
    }
};

} // namespace jspp

class string_array : public jspp::array<std::string> {
public:
    string_array(const char *const *texts, int count)
    {
        // A null text becomes an empty one, since a std::string can't be built from null.
        for (int i = 0; i < count; ++i)
            elements.push_back(texts[i] ? texts[i] : "");
    }
};
