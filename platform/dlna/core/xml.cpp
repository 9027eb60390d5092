#include "xml.h"

#include "owners.h"

#include <libxml/parserInternals.h>

#include <algorithm>
#include <cstring>

namespace velmo::bdlna {

namespace {

bool isAllowed(guint64 character)
{
    return character >= 0x20 ? character <= 0x10FFFF && g_unichar_validate(gunichar(character)) &&
                                   character != 0xFFFE && character != 0xFFFF
                             : character == '\t' || character == '\n' || character == '\r';
}

struct Reference {
    /// 0 for none.
    size_t length = 0;
    guint64 character = 0;
};

/// The reference at the start of the text.
Reference readReference(std::string_view text)
{
    static constexpr std::pair<std::string_view, char> names[] = {
        {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&amp;", '&'}, {"&apos;", '\''}};
    for (const auto &[name, character] : names) {
        if (text.substr(0, name.size()) == name)
            return {name.size(), guint64(character)};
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
    return {size_t(end - code.c_str()) + 3, character};
}

/// In UTF-8, whatever the document says of itself.
std::string converted(std::string_view document)
{
    const std::string head(document.substr(0, 100));
    GMatchInfo *match = nullptr;
    static GRegex *const declaration =
        g_regex_new("^\\s*<\\?xml[^>]*\\sencoding=.(?!utf)([\\w:.-]+)",
                    GRegexCompileFlags(G_REGEX_CASELESS | G_REGEX_RAW), G_REGEX_MATCH_DEFAULT, nullptr);
    g_regex_match(declaration, head.c_str(), G_REGEX_MATCH_DEFAULT, &match);
    const bool isWide = head.compare(0, 2, "\xFF\xFE") == 0 || head.compare(0, 2, "\xFE\xFF") == 0;
    const std::string encoding = isWide ? "UTF-16" : take(g_match_info_fetch(match, 1));
    g_match_info_free(match);

    gsize size = 0;
    g_autofree char *text = encoding.empty() ? nullptr
                                             : g_convert(document.data(), document.size(), "UTF-8",
                                                         encoding.c_str(), nullptr, &size, nullptr);
    return text ? std::string(text, size) : std::string(document);
}

/// A stray byte counts as Latin-1; a forbidden character is dropped.
std::string withValidCharacters(std::string_view text)
{
    std::string valid;
    valid.reserve(text.size());
    size_t sound = 0;
    const auto replace = [&](size_t at, size_t length, std::string_view replacement) {
        valid.append(text, sound, at - sound).append(replacement);
        sound = at + length;
    };
    for (size_t at = 0; at < text.size();) {
        const unsigned char byte = text[at];
        size_t length = 1;
        if (byte == '&') {
            const Reference reference = readReference(text.substr(at));
            length = std::max(length, reference.length);
            if (reference.length > 0 && !isAllowed(reference.character))
                replace(at, length, "");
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
    return valid.append(text, sound);
}

/// Whether a tag or an instruction begins here, and not only a "<3".
bool isMarkup(std::string_view text)
{
    const unsigned char next = text.size() > 1 ? text[1] : ' ';
    return text[0] == '<' && (g_ascii_isalpha(next) || next >= 0x80 || std::strchr("_:/?", next));
}

/// With numbers for what isn't markup: once the parser has met a fault, it leaves out the named references.
void appendText(std::string &to, std::string_view text, bool isSection)
{
    size_t sound = 0;
    for (size_t at = 0; (at = text.find_first_of("&<", at)) != text.npos; ++at) {
        const std::string_view rest = text.substr(at);
        if (!isSection && isMarkup(rest))
            continue;
        const Reference reference = isSection ? Reference() : readReference(rest);
        const guint64 character = reference.length > 0 ? reference.character : guint64(rest[0]);
        to.append(text, sound, at - sound).append("&#" + std::to_string(character) + ';');
        sound = at + std::max<size_t>(reference.length, 1);
    }
    to.append(text, sound);
}

/// The document without what begins with "<!", whatever the parser would take that for: a section becomes
/// text, and comments and the type's declaration are emptied. For each "--" in a comment the parser copies
/// all of it that it has read, and entities can hold one another a billion times.
std::string withoutDeclarations(std::string_view document)
{
    struct Part {
        std::string_view start, end;
        size_t lastEnd;
    } parts[] = {{"<!--", "-->", 0}, {"<![CDATA[", "]]>", 0}, {"<!DOCTYPE", ">", 0}};
    for (Part &part : parts)
        part.lastEnd = document.rfind(part.end);

    std::string result;
    result.reserve(document.size());
    size_t done = 0;
    for (size_t at; (at = document.find("<!", done)) != document.npos;) {
        appendText(result, document.substr(done, at - done), false);
        const auto part = std::find_if(std::begin(parts), std::end(parts), [&](const Part &candidate) {
            const size_t content = at + candidate.start.size();
            return document.substr(at, candidate.start.size()) == candidate.start &&
                   candidate.lastEnd != document.npos && content <= candidate.lastEnd;
        });
        if (part == std::end(parts)) {
            result += "&#60;";
            done = at + 1;
            continue;
        }
        const size_t content = at + part->start.size();
        const size_t end = document.find(part->end, content);
        if (part->end == "]]>")
            appendText(result, document.substr(content, end - content), true);
        else
            result += "<!---->"; // Without it, its neighbours might make another.
        done = end + part->end.size();
    }
    appendText(result, document.substr(done), false);
    return result;
}

/// Whether a tag has so many that the parser, which compares each of them with all others, would
/// take minutes for it.
bool hasTooManyAttributes(std::string_view document)
{
    constexpr int maxAttributes = 64;
    int attributes = 0;
    char quote = 0;
    bool isTag = false;
    for (const char byte : document) {
        if (byte == '<') {
            isTag = true;
            attributes = quote = 0;
        } else if (isTag && quote) {
            if (byte == quote && ++attributes > maxAttributes)
                return true;
            quote = byte == quote ? 0 : quote;
        } else if (isTag) {
            quote = byte == '"' || byte == '\'' ? byte : 0;
            isTag = byte != '>';
        }
    }
    return false;
}

void ignoreComplaint(void *, const char *, ...) {}

} // namespace

XmlTree parseXml(std::string_view document)
{
    // Each element's namespace is looked up among those of all that it stands in.
    [[maybe_unused]] static const unsigned maxDepth = xmlParserMaxDepth = 32;
    // Also of this thread: some complaints don't heed the options.
    xmlSetGenericErrorFunc(nullptr, ignoreComplaint);
    const std::string sound = withoutDeclarations(withValidCharacters(converted(document)));
    constexpr int options =
        XML_PARSE_RECOVER | XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_IGNORE_ENC;
    return {hasTooManyAttributes(sound)
                ? nullptr
                : xmlReadMemory(sound.data(), int(sound.size()), nullptr, nullptr, options),
            xmlFreeDoc};
}

const xmlNode *childNamed(const xmlNode *parent, std::string_view name)
{
    const xmlNode *child = parent ? parent->children : nullptr;
    while (child && !(child->type == XML_ELEMENT_NODE && reinterpret_cast<const char *>(child->name) == name))
        child = child->next;
    return child;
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

/// GUPnP parses with this what others send, and finds it here before libxml2's.
extern "C" xmlDoc *xmlRecoverMemory(const char *buffer, int size)
{
    return velmo::bdlna::parseXml({buffer, size_t(size)}).release();
}
