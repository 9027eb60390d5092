/*
 * Turns the engine's question into the query of a page's address, and the text of the answer into
 * a call back to the engine. The constructors of the two derived classes write m_query once from
 * the engine's record and escape its texts, so that the separators stay unambiguous. Later
 * answer() splits the returned text at each "&", decodes the values and calls m_callback with
 * m_context. m_isAboutCertificates links the two halves: it is set while the question is written,
 * and decides whether the callback gets numbers or texts.
 */
#include "dialog.h"

#include <host/actionqueue.h>
#include <host/log.h>

#include <cctype>
#include <charconv>
#include <cstring>
#include <map>
#include <optional>

namespace velmo::browser {

namespace {

// Read in both directions: buttonNames() turns bits into names, in this order, and answer() turns
// a name back into its bit. A button without a row here can be neither offered nor chosen.
constexpr std::pair<const char *, GOGI_DialogButton> answerAlts[] = {
    {"ok", GOGI_DIALOG_OK},         {"cancel", GOGI_DIALOG_CANCEL}, {"open", GOGI_DIALOG_OPEN},
    {"save", GOGI_DIALOG_SAVE},     {"yes", GOGI_DIALOG_YES},       {"install", GOGI_DIALOG_INSTALL},
    {"delete", GOGI_DIALOG_DELETE}, {"no", GOGI_DIALOG_NO},
};

/// Each field is "label:default".
const std::map<int, const char *> inputsOfKind = {
    {GOGI_DIALOG_PASSWORD, "password:"},
    {GOGI_DIALOG_FILE, "file:"},
    {GOGI_DIALOG_FOLDER, "folder:"},
    {GOGI_DIALOG_USER_AND_PASSWORD, "user:,password:"},
};

/// No text can add separators or parameters of its own.
std::string escape(const char *text)
{
    std::string escaped;
    // The character is unsigned because isalnum() must not get a negative number, and "%02X" would
    // print one with too many digits. "a é" in UTF-8 becomes "a%20%C3%A9".
    for (const unsigned char c : textOf(text))
        escaped += c < 0x80 && (std::isalnum(c) || std::strchr("-._~", c)) ? std::string(1, char(c))
                                                                           : format("%%%02X", c);
    return escaped;
}

std::string buttonNames(int mask)
{
    std::string names;
    for (const auto &[name, bit] : answerAlts) {
        if (mask & bit)
            names += (names.empty() ? "" : ",") + std::string(name);
    }
    return names;
}

std::string certificateList(const GOGI_DialogData &data)
{
    std::string list;
    for (int i = 0; i < data.certificateCount; ++i) {
        // Four bars part the certificates, and a backslash with an "n" parts the texts of one.
        // escape() encodes both characters, so no text can hold a separator. Numbers 3 and 8 with
        // one text each give "3\nA||||8\nB".
        list += (i ? "||||" : "") + std::to_string(data.certificates[i].number);
        for (const char *text : data.certificates[i].texts)
            list += "\\n" + escape(text);
    }
    return list;
}

bool removePrefix(std::string_view &text, std::string_view prefix)
{
    const bool found = text.substr(0, prefix.size()) == prefix;
    // Without a match the text stays whole, so that answer() can try the next prefix on it.
    text.remove_prefix(found ? prefix.size() : 0);
    return found;
}

} // namespace

std::string Dialog::unescape(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        // A "%" with fewer than two characters behind it is kept as it is. "%41+b" becomes "A b".
        if (text[i] == '%' && i + 2 < text.size()) {
            uint8_t byte = 0;
            std::from_chars(&text[i + 1], &text[i + 1] + 2, byte, 16);
            plain += char(byte);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

void Dialog::answer(std::string_view text) const
{
    int button = GOGI_DIALOG_CANCEL;
    std::optional<std::string> values[2];
    intptr_t remember = 0;
    intptr_t certificate = 0;
    while (!text.empty()) {
        std::string_view part = text.substr(0, text.find('&'));
        // The last part has no "&" behind it, so the step is cut to what is left.
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        if (removePrefix(part, "value1=")) {
            values[0] = unescape(part);
        } else if (removePrefix(part, "value2=")) {
            values[1] = unescape(part);
        } else if (removePrefix(part, "remember")) {
            remember = 1;
        } else if (removePrefix(part, "certificate=")) {
            std::from_chars(part.data(), part.data() + part.size(), certificate);
        } else if (removePrefix(part, "button=")) {
            // A name that is not in the table leaves the button as it was, which is "cancel" at
            // first.
            for (const auto &[name, bit] : answerAlts)
                button = part == name ? bit : button;
        }
    }

    // The engine frees texts, so it must never get a number in their place.
    const auto handOver = [](const std::optional<std::string> &value) {
        // An absent value becomes null, while "value1=" alone gives an empty text.
        return value ? strdup(value->c_str()) : nullptr;
    };
    if (m_isAboutCertificates)
        m_callback(m_context, button, reinterpret_cast<void *>(remember),
                   reinterpret_cast<void *>(certificate));
    else
        m_callback(m_context, button, handOver(values[0]), handOver(values[1]));
}

AsyncDialog::AsyncDialog(const GOGI_DialogData &data) : Dialog(data.callback, data.id)
{
    // Set before the query is put together, which depends on it for two of its parameters.
    m_isAboutCertificates =
        data.kind == GOGI_DIALOG_CERTIFICATE_WARNING || data.kind == GOGI_DIALOG_CERTIFICATE_CHOICE;
    const bool isUserScript = data.kind == GOGI_DIALOG_USER_SCRIPT;

    std::string inputs;
    if (data.kind == GOGI_DIALOG_PROMPT)
        inputs = ":" + escape(data.defaultText);
    else if (const auto fixed = inputsOfKind.find(data.kind); fixed != inputsOfKind.end())
        inputs = fixed->second;

    m_query = "title=" + escape(isUserScript ? "User JS on secure pages" : data.title) +
              "&message=" + escape(isUserScript ? data.title : data.message) + "&inputs=" + inputs +
              "&buttons=" + buttonNames(data.buttons) +
              "&remember=" + (m_isAboutCertificates ? "true" : "false") +
              "&certificates=" + (m_isAboutCertificates ? certificateList(data) : "");
}

AuthDialog::AuthDialog(const GOGI_AuthenticationData &data) : Dialog(data.callback, data.context)
{
    // The name is filled in again only after a failed attempt; the first time the field is empty.
    const bool triedBefore = data.kind == GOGI_AUTH_SERVER_AGAIN || data.kind == GOGI_AUTH_PROXY_AGAIN;
    m_query = "title=" + escape(data.title) + "&message=" + escape(data.message) +
              "&inputs=user:" + escape(triedBefore ? data.userName : nullptr) +
              ",password:&buttons=ok,cancel";
}

} // namespace velmo::browser
