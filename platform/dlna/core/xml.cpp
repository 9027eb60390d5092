#include "xml.h"

#include "owners.h"

#include <libxml/parser.h>

#include <algorithm>
#include <charconv>
#include <vector>

namespace velmo::bdlna {

namespace {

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

struct Character {
    gunichar code;
    /// In the document.
    size_t length;
};

/// Of a text that isn't empty.
Character firstCharacter(std::string_view text, bool hasReferences)
{
    static constexpr std::pair<std::string_view, char> names[] = {
        {"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&apos;", '\''}};
    const unsigned char byte = text[0];
    if (byte == '&' && hasReferences) {
        for (const auto &[name, character] : names) {
            if (text.substr(0, name.size()) == name)
                return {gunichar(character), name.size()};
        }
        if (text.substr(1, 1) == "#") {
            const bool isHex = text.substr(2, 1) == "x";
            const char *digits = text.data() + 2 + isHex, *documentEnd = text.data() + text.size();
            gunichar code = 0;
            const char *end = std::from_chars(digits, documentEnd, code, isHex ? 16 : 10).ptr;
            if (end != digits && end != documentEnd && *end == ';')
                return {code, size_t(end + 1 - text.data())};
        }
    }
    const gunichar code = byte < 0x80 ? byte : g_utf8_get_char_validated(text.data(), text.size());
    // A stray byte counts as Latin-1.
    return code < gunichar(-2) ? Character{code, size_t(g_utf8_skip[byte])} : Character{byte, 1};
}

/// Without the characters that XML forbids.
std::string decoded(std::string_view text, bool hasReferences)
{
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const auto [code, length] = firstCharacter(text, hasReferences);
        char bytes[6];
        if (code >= 0x20 ? g_unichar_validate(code) : code == '\t' || code == '\n' || code == '\r')
            result.append(bytes, g_unichar_to_utf8(code, bytes));
        text.remove_prefix(length);
    }
    return result;
}

/// Makes a tree of a document while it goes through it, once, from its start to its end.
class Reader {
public:
    explicit Reader(std::string_view document) : m_rest(document) {}
    XmlTree read();

private:
    struct Section {
        std::string_view start, end;
        bool isText;
        /// False once the rest has been searched for it in vain.
        bool hasEnd = true;
    };

    bool take(std::string_view expected);
    std::string_view takeUntil(const char *characters);
    void skipBlanks();
    std::string takeName();

    bool readSection();
    bool readTag();
    /// Also the tag's end. Whether the element has ended with it.
    bool readAttributes(xmlNode *element);
    void endElement(const std::string &name);
    void addText();

    std::string_view m_rest;
    XmlTree m_tree{xmlNewDoc(nullptr), xmlFreeDoc};
    /// The document, its root, and so on.
    std::vector<xmlNode *> m_open{reinterpret_cast<xmlNode *>(m_tree.get())};
    /// Elements and attributes so far.
    int m_parts = 0;
    /// What has come since the last tag that counts.
    std::string m_text;
    Section m_sections[4] = {
        {"<!--", "-->", false}, {"<![CDATA[", "]]>", true}, {"<!DOCTYPE", ">", false}, {"<?", "?>", false}};
};

XmlTree Reader::read()
{
    // Each takes 300 bytes and more. Servers write at least 29 for one, so 8 MB of theirs stay below this.
    constexpr int maxParts = 300'000;
    while (!m_rest.empty() && m_parts < maxParts) {
        if (m_rest[0] == '<' && (readSection() || readTag()))
            continue;
        const size_t end = std::min(m_rest.find('<', 1), m_rest.size());
        m_text += decoded(m_rest.substr(0, end), true);
        m_rest.remove_prefix(end);
    }
    addText();
    // Half an entry of a folder would pass for a whole one, and never be asked for again.
    if (!m_rest.empty() && m_open.size() > 2) {
        xmlUnlinkNode(m_open[2]);
        xmlFreeNode(m_open[2]);
    }
    return m_tree->children ? std::move(m_tree) : XmlTree(nullptr, xmlFreeDoc);
}

bool Reader::take(std::string_view expected)
{
    const bool isThere = m_rest.substr(0, expected.size()) == expected;
    m_rest.remove_prefix(isThere ? expected.size() : 0);
    return isThere;
}

std::string_view Reader::takeUntil(const char *characters)
{
    const std::string_view text = m_rest.substr(0, m_rest.find_first_of(characters));
    m_rest.remove_prefix(text.size());
    return text;
}

void Reader::skipBlanks()
{
    m_rest.remove_prefix(std::min(m_rest.find_first_not_of(" \t\r\n"), m_rest.size()));
}

/// Without its prefix, and with the blanks behind it.
std::string Reader::takeName()
{
    const std::string_view name = takeUntil(" \t\r\n=/<>");
    skipBlanks();
    return decoded(name.substr(name.find(':') + 1), false);
}

bool Reader::readSection()
{
    for (Section &section : m_sections) {
        if (!section.hasEnd || m_rest.substr(0, section.start.size()) != section.start)
            continue;
        const size_t start = section.start.size(), end = m_rest.find(section.end, start);
        section.hasEnd = end != m_rest.npos;
        if (!section.hasEnd)
            return false;
        if (section.isText)
            m_text += decoded(m_rest.substr(start, end - start), false);
        m_rest.remove_prefix(end + section.end.size());
        return true;
    }
    return false;
}

/// False for what is none, as in "I <3 U".
bool Reader::readTag()
{
    const bool isEnd = m_rest.substr(0, 2) == "</";
    const size_t start = isEnd ? 2 : 1;
    const unsigned char first = m_rest.size() > start ? m_rest[start] : ' ';
    if (!g_ascii_isalpha(first) && first != '_' && first < 0x80)
        return false;
    m_rest.remove_prefix(start);
    const std::string name = takeName();
    if (isEnd) {
        takeUntil("<>");
        take(">");
        endElement(name);
        return true;
    }
    addText();
    xmlNode *element = xmlNewDocNode(m_tree.get(), nullptr, BAD_CAST name.c_str(), nullptr);
    xmlAddChild(m_open.back(), element);
    ++m_parts;
    // Whoever looks through the tree calls itself for each level.
    constexpr size_t maxDepth = 32;
    if (!readAttributes(element) && m_open.size() <= maxDepth)
        m_open.push_back(element);
    return true;
}

bool Reader::readAttributes(xmlNode *element)
{
    // For each, the library goes through those before it.
    constexpr int maxAttributes = 64;
    bool isEmpty = false;
    for (int count = 0; !m_rest.empty() && m_rest[0] != '<' && !take(">");) {
        isEmpty = take("/");
        const std::string name = takeName();
        if (!take("="))
            continue;
        skipBlanks();
        const char *quote = take("'") ? "'" : "\"";
        take(quote);
        const std::string value = decoded(takeUntil(quote), true);
        take(quote);
        if (++count > maxAttributes)
            continue;
        xmlNewProp(element, BAD_CAST name.c_str(), BAD_CAST value.c_str());
        ++m_parts;
    }
    return isEmpty;
}

/// And those that it still holds. The root goes on to the document's end, and a stray end tag ends nothing.
void Reader::endElement(const std::string &name)
{
    for (size_t level = m_open.size() - 1; level > 1; --level) {
        if (isNamed(m_open[level]->name, name)) {
            addText();
            m_open.resize(level);
            return;
        }
    }
}

void Reader::addText()
{
    if (m_open.size() > 1 && !m_text.empty())
        xmlAddChild(m_open.back(), xmlNewDocText(m_tree.get(), BAD_CAST m_text.c_str()));
    m_text.clear();
}

} // namespace

XmlTree parseXml(std::string_view document)
{
    return Reader(converted(document)).read();
}

bool isNamed(const xmlChar *name, std::string_view wanted)
{
    // A name may be long, and is compared often.
    return xmlStrncmp(name, BAD_CAST wanted.data(), int(wanted.size())) == 0 && name[wanted.size()] == 0;
}

const xmlNode *childNamed(const xmlNode *parent, std::string_view name)
{
    const xmlNode *child = parent ? parent->children : nullptr;
    while (child && !(child->type == XML_ELEMENT_NODE && isNamed(child->name, name)))
        child = child->next;
    return child;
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
