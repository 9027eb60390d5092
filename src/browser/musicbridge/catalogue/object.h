#pragma once

#include "base/logger.h"
#include "jspp/eventdispatcher.h"
#include "libwrapper.h"

/// A row of a class's table of script methods.
template <class Self>
struct Method {
    const char *name;
    const char *signature;
    void (*run)(Self &, jspp::function_context &);
};

/// For what the library has not given.
template <class T>
T *required(T *handle)
{
    if (!handle)
        throw std::runtime_error("Failed to retrieve object from Spotify");
    return handle;
}

/// The base of the catalogue's objects. Each class has one class object, whose only method is "create", and
/// any number of wrappers, which the factory makes. On the engine's thread.
class Object : public jspp::event_dispatcher {
public:
    /// Null in a class object.
    sp_session *getSession() const { return lib_wrapper ? lib_wrapper->spotify_session : nullptr; }
    /// Gives the handle back and removes the methods; attributes and listeners stay.
    virtual void release() = 0;

    /// Whether a library callback's user data is a wrapper that still listens. Compares the address only.
    static bool instanceExists(const void *userdata);

protected:
    explicit Object(opera::shared_ptr<LibWrapper> library) : lib_wrapper(std::move(library)) {}

    /// The wrapper has added callbacks to the library, with itself as an Object for their user data.
    void listensUntilRelease(std::function<void()> removeCallbacks);
    void stopListening();

private:
    const opera::shared_ptr<LibWrapper> lib_wrapper;
    std::function<void()> m_removeCallbacks;
};

/// An Object that holds one reference on a handle of the library.
template <class Handle, void (*addReference)(Handle *), void (*releaseReference)(Handle *)>
class Wrapper : public Object {
public:
    ~Wrapper() override { release(); }

    /// Null in a class object and after the release.
    Handle *handle() const { return m_handle; }

    void release() final
    {
        stopListening();
        if (m_handle)
            releaseReference(m_handle);
        m_handle = nullptr;
    }

protected:
    readable _find_readable(const std::string &name) override
    {
        if (readable method = m_handle ? m_findMethod(name) : readable(); method.call)
            return method;
        return Object::_find_readable(name);
    }

    explicit Wrapper(void (*create)(jspp::function_context &), const char *signature = "") : Object(nullptr)
    {
        _function("create", create, signature);
    }

    template <class Self, size_t count>
    Wrapper(Handle *handle, opera::shared_ptr<LibWrapper> library, const Method<Self> (&methods)[count])
        : Object(std::move(library)), m_handle(handle)
    {
        if (!handle || !getSession())
            throw std::runtime_error("Invalid spotify object given when creating this object");
        m_findMethod = [this, &methods](const std::string &name) -> readable {
            for (const Method<Self> &row : methods) {
                if (row.name == name)
                    return {[this, &row](jspp::function_context &call) {
                                row.run(static_cast<Self &>(*this), call);
                            },
                            row.signature,
                            {}};
            }
            return {};
        };
        addReference(handle);
    }

private:
    Handle *m_handle = nullptr;
    /// In the class's table.
    std::function<readable(const std::string &name)> m_findMethod;
};

/// A reference that the library's `_create` has handed out, until the end of the scope.
template <class Handle>
using Created = std::unique_ptr<Handle, void (*)(Handle *)>;

/// What a library callback does on a wrapper: an event whose first argument is the wrapper itself. The other
/// arguments are made only if it still listens; nothing is thrown into the library.
void raiseOn(void *userdata, const char *event,
             const std::function<void(jspp::call_parameters &)> &addArguments);

template <class... Values>
void raiseEvent(void *userdata, const char *event, const Values &...values)
{
    raiseOn(userdata, event,
            [&]([[maybe_unused]] jspp::call_parameters &arguments) { (arguments.add(values), ...); });
}
