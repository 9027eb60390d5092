#pragma once

/// What the engine asks the user. The question goes to the page dialog.html in its address, and the answer
/// comes back in a "dialog:" address. Both may hold a password, and are never logged.

#include <browserengine/events.h>

#include <string>
#include <string_view>

namespace velmo::browser {

/// Copies what it needs from the engine's record.
class Dialog {
public:
    virtual ~Dialog() = default;

    /// What the engine cancels it by; null for a log-in, which can't be cancelled.
    virtual void *identifier() const = 0;
    /// The part of the page's address behind the "?".
    const std::string &query() const { return m_query; }
    /// Tells the engine what a text like "button=ok&value1=a+b" says. What names no button is "cancel".
    void answer(std::string_view text) const;

    static std::string unescape(std::string_view text);

protected:
    Dialog(GOGI_DialogCallback callback, void *context) : m_callback(callback), m_context(context) {}

    const GOGI_DialogCallback m_callback;
    void *const m_context;
    std::string m_query;
    /// Then the answer's values are numbers instead of texts.
    bool m_isAboutCertificates = false;
};

/// A script's message or question, or the engine's own.
class AsyncDialog : public Dialog {
public:
    explicit AsyncDialog(const GOGI_DialogData &data);
    void *identifier() const override { return m_context; }
};

/// A server wants a name and a password.
class AuthDialog : public Dialog {
public:
    explicit AuthDialog(const GOGI_AuthenticationData &data);
    void *identifier() const override { return nullptr; }
};

} // namespace velmo::browser
