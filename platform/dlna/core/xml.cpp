#include "xml.h"

#include <glib.h>
#include <libxml/parser.h>

#include <algorithm>

namespace velmo::bdlna {

namespace {

bool isAllowed(gunichar character)
{
    return character >= 0x20 ? character != 0xFFFE && character != 0xFFFF
                             : character == '\t' || character == '\n' || character == '\r';
}

struct Reference {
    /// 0 for none.
    size_t length = 0;
    bool isAllowed = true;
};

/// The reference at the start of the text.
Reference readReference(std::string_view text)
{
    for (const std::string_view name : {"&lt;", "&gt;", "&quot;", "&amp;", "&apos;"}) {
        if (text.substr(0, name.size()) == name)
            return {name.size()};
    }
    if (text.substr(0, 2) != "&#")
        return {};
    const std::string code(text.substr(2, 10));
    const int base = code[0] == 'x' ? 16 : 10;
    const char *digits = code.c_str() + (base == 16);
    char *end = nullptr;
    const auto character = g_ascii_strtoull(digits, &end, base);
    if (!g_ascii_isxdigit(*digits) || *end != ';')
        return {};
    return {size_t(end - code.c_str()) + 3,
            character <= 0x10FFFF && g_unichar_validate(character) && isAllowed(character)};
}

/// In a CDATA section an ampersand is only text.
void appendRepaired(std::string &to, std::string_view text, bool hasReferences)
{
    size_t sound = 0;
    const auto replace = [&](size_t at, size_t length, std::string_view replacement) {
        to.append(text, sound, at - sound).append(replacement);
        sound = at + length;
    };
    for (size_t at = 0; at < text.size();) {
        const unsigned char byte = text[at];
        size_t length = 1;
        if (byte == '&' && hasReferences) {
            const Reference reference = readReference(text.substr(at));
            if (reference.length == 0)
                replace(at, 1, "&amp;");
            else if (!reference.isAllowed)
                replace(at, reference.length, "");
            length = std::max(length, reference.length);
        } else if (byte >= 0x80) {
            const gunichar character = g_utf8_get_char_validated(&text[at], text.size() - at);
            if (character >= gunichar(-2)) {
                const char latin1[] = {char(0xC0 | byte >> 6), char(0x80 | (byte & 0x3F))};
                replace(at, 1, {latin1, sizeof latin1});
            } else {
                length = uint8_t(g_utf8_skip[byte]);
                if (!isAllowed(character))
                    replace(at, length, "");
            }
        } else if (!isAllowed(byte)) {
            replace(at, 1, "");
        }
        at += length;
    }
    to.append(text, sound);
}

} // namespace

bool hasEndlessTag(std::string_view document)
{
    constexpr size_t longestTag = 4096;
    for (size_t start = 0; (start = document.find('<', start)) != document.npos; ++start) {
        // In a comment, a section or text, quotes mean nothing.
        const unsigned char first = start + 1 < document.size() ? document[start + 1] : ' ';
        if (!g_ascii_isalpha(first) && first != '_' && first != ':' && first < 0x80)
            continue;
        char quote = 0;
        size_t end = start;
        for (; end < document.size() && (quote || document[end] != '>'); ++end) {
            const char byte = document[end];
            if (quote ? byte == quote : byte == '"' || byte == '\'')
                quote = quote ? 0 : byte;
            if (end - start > longestTag)
                return true;
        }
        start = end - 1;
    }
    return false;
}

std::string repairedXml(std::string_view document)
{
    if (hasEndlessTag(document))
        return {};
    std::string repaired;
    repaired.reserve(document.size());
    for (bool isSection = false; !document.empty(); isSection = !isSection) {
        const size_t end = std::min(document.find(isSection ? "]]>" : "<![CDATA["), document.size());
        appendRepaired(repaired, document.substr(0, end), !isSection);
        document.remove_prefix(end);
    }
    return repaired;
}

XmlTree parseXml(const std::string &document)
{
    return {xmlReadMemory(document.data(), document.size(), nullptr, nullptr,
                          XML_PARSE_RECOVER | XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING),
            xmlFreeDoc};
}

bool isNamed(const xmlChar *name, std::string_view wanted)
{
    const std::string_view whole = name ? reinterpret_cast<const char *>(name) : "";
    return whole.substr(whole.find(':') + 1) == wanted;
}

const xmlNode *findElement(const xmlNode *first, std::string_view name)
{
    for (const xmlNode *node = first; node; node = node->next) {
        if (node->type != XML_ELEMENT_NODE)
            continue;
        if (isNamed(node->name, name))
            return node;
        if (const xmlNode *inner = findElement(node->children, name))
            return inner;
    }
    return nullptr;
}

std::string take(xmlChar *content)
{
    std::string text = content ? reinterpret_cast<const char *>(content) : "";
    xmlFree(content);
    return text;
}

} // namespace velmo::bdlna
