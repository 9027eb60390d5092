/*
 * Turns DIDL-Lite documents into plain entries and serves their values through a C interface.
 * append parses a document and has readEntry copy each item or container, so nothing refers to the
 * XML tree afterwards; several documents add up in one list. The getters look values up by index
 * and answer null or 0 for what is missing. Those for resources look at the first entry alone. A
 * returned string belongs to the didl and must not be used after the next append or after the didl
 * is destroyed.
 */
#include "didl.h"

#include "owners.h"
#include "xml.h"

#include <cstring>

using namespace velmo::bdlna;
using Text = BDlna_Didl::Text;
using Entry = BDlna_Didl::Entry;
using Resource = BDlna_Didl::Resource;

namespace {

Text textOf(xmlChar *content)
{
    return content ? Text(take(content)) : Text();
}

// An empty optional means that the attribute is missing, which differs from one whose value is an
// empty string.
Text attribute(const xmlNode *element, std::string_view name)
{
    for (xmlAttr *candidate = element->properties; candidate; candidate = candidate->next) {
        if (isNamed(candidate->name, name))
            return textOf(xmlNodeGetContent(reinterpret_cast<xmlNode *>(candidate)));
    }
    return {};
}

// g_strstrip moves the characters within the buffer but can't shorten the std::string, so the
// result is built anew from the C string.
Text trimmed(Text text)
{
    return text ? Text(g_strstrip(text->data())) : text;
}

// The parser has already decoded the text, so this encodes it once more: R&B grows from three
// characters to seven. Quotes stay as they are.
std::string withEntities(const std::string &text)
{
    std::string encoded;
    for (const char character : text) {
        if (character == '&')
            encoded += "&amp;";
        else if (character == '<')
            encoded += "&lt;";
        else if (character == '>')
            encoded += "&gt;";
        else
            encoded += character;
    }
    return encoded;
}

Entry readEntry(const xmlNode *element)
{
    static constexpr std::pair<std::string_view, Text Entry::*> properties[] = {
        {"title", &Entry::title}, {"class", &Entry::upnpClass},
        {"date", &Entry::date},   {"albumArtURI", &Entry::albumArtUri},
        {"icon", &Entry::icon},
    };
    Entry entry;
    entry.isItem = isNamed(element->name, "item");
    entry.id = attribute(element, "id");
    entry.childCount = attribute(element, "childCount");
    for (const xmlNode *child = element->children; child; child = child->next) {
        if (isNamed(child->name, "res")) {
            // A blank address becomes none, but the resource keeps its place, so indices still
            // count every res element.
            const Text uri = trimmed(textOf(xmlNodeGetContent(child)));
            entry.resources.push_back({uri == "" ? Text() : uri, attribute(child, "protocolInfo"),
                                       attribute(child, "resolution"), attribute(child, "channelList"),
                                       attribute(child, "size"), attribute(child, "duration")});
        }
        // The first element of a name wins, and later ones are passed over.
        for (const auto &[name, member] : properties) {
            if (!(entry.*member) && isNamed(child->name, name))
                entry.*member = trimmed(textOf(xmlNodeGetContent(child)));
        }
    }
    if (entry.title)
        entry.title = withEntities(*entry.title);
    return entry;
}

const Entry *entryAt(const BDlna_Didl *didl, unsigned index)
{
    return didl && index < didl->entries.size() ? &didl->entries[index] : nullptr;
}

const char *get(const BDlna_Didl *didl, unsigned index, Text Entry::*member)
{
    const Entry *entry = entryAt(didl, index);
    return entry && entry->*member ? (entry->*member)->c_str() : nullptr;
}

const char *get(const BDlna_Didl *didl, unsigned index, Text Resource::*member)
{
    // The count is 0 without a didl or without entries, so this one check guards both lookups
    // below.
    if (index >= BDlna_Didl_GetResourceCount(didl, 0))
        return nullptr;
    const Text &text = didl->entries[0].resources[index].*member;
    return text ? text->c_str() : nullptr;
}

} // namespace

bool BDlna_Didl::append(const std::string &document)
{
    const XmlTree tree = parseXml(document);
    const xmlNode *root = childNamed(reinterpret_cast<const xmlNode *>(tree.get()), "DIDL-Lite");
    for (const xmlNode *child = root ? root->children : nullptr; child; child = child->next) {
        if (isNamed(child->name, "item") || isNamed(child->name, "container"))
            entries.push_back(readEntry(child));
    }
    // True also for a DIDL-Lite without entries, so an empty list can be told from a document of
    // another kind.
    return root;
}

std::optional<int> velmo::bdlna::parseSeconds(const std::string &time)
{
    int hours, minutes, seconds;
    // Scanning ends after two digits of the seconds, which drops a fraction: 1:02:03.5 gives 3600
    // + 120 + 3 = 3723. The conversions accept signs, hence the search for a minus. Five digits of
    // hours at most keep the sum within an int. Minutes and seconds above 59 are accepted.
    if (sscanf(time.c_str(), "%5d:%2d:%2d", &hours, &minutes, &seconds) != 3 ||
        time.find('-') != std::string::npos)
        return {};
    return hours * 3600 + minutes * 60 + seconds;
}

BDlna_Didl *BDlna_Didl_Create()
{
    return new BDlna_Didl;
}

void BDlna_Didl_Destroy(BDlna_Didl *didl)
{
    delete didl;
}

const char *BDlna_Didl_GetTitle(const BDlna_Didl *didl, unsigned entry)
{
    return get(didl, entry, &Entry::title);
}

const char *BDlna_Didl_GetId(const BDlna_Didl *didl, unsigned entry)
{
    return get(didl, entry, &Entry::id);
}

const char *BDlna_Didl_GetClass(const BDlna_Didl *didl, unsigned entry)
{
    return get(didl, entry, &Entry::upnpClass);
}

const char *BDlna_Didl_GetDate(const BDlna_Didl *didl, unsigned entry)
{
    return get(didl, entry, &Entry::date);
}

const char *BDlna_Didl_GetAlbumArtUri(const BDlna_Didl *didl, unsigned entry)
{
    return get(didl, entry, &Entry::albumArtUri);
}

const char *BDlna_Didl_GetIcon(const BDlna_Didl *didl, unsigned entry)
{
    return get(didl, entry, &Entry::icon);
}

int BDlna_Didl_GetMediaType(const BDlna_Didl *didl, unsigned entry)
{
    // Gives 1 for an item, and 0 for a container as well as for an index past the end.
    return entryAt(didl, entry) && didl->entries[entry].isItem;
}

unsigned BDlna_Didl_GetResourceCount(const BDlna_Didl *didl, unsigned entry)
{
    return entryAt(didl, entry) ? didl->entries[entry].resources.size() : 0;
}

const char *BDlna_Didl_GetProtocolInfo(const BDlna_Didl *didl, unsigned resource)
{
    return get(didl, resource, &Resource::protocolInfo);
}

const char *BDlna_Didl_GetResolution(const BDlna_Didl *didl, unsigned resource)
{
    return get(didl, resource, &Resource::resolution);
}

const char *BDlna_Didl_GetContentUri(const BDlna_Didl *didl, unsigned resource)
{
    return get(didl, resource, &Resource::uri);
}

const char *BDlna_Didl_GetChannelList(const BDlna_Didl *didl, unsigned resource)
{
    return get(didl, resource, &Resource::channelList);
}

std::uint64_t BDlna_Didl_GetSize(const BDlna_Didl *didl, unsigned resource)
{
    const char *size = get(didl, resource, &Resource::size);
    // g_ascii_strtoull would wrap -1 to the largest value. A result of 0 can thus also mean that
    // the size is missing, negative or not a number.
    return size && *size != '-' ? g_ascii_strtoull(size, nullptr, 10) : 0;
}

unsigned BDlna_Didl_GetDuration(const BDlna_Didl *didl, unsigned resource)
{
    const char *duration = get(didl, resource, &Resource::duration);
    return duration ? parseSeconds(duration).value_or(0) : 0;
}

void BDlna_Didl_ParseProtocolInfo(const char *text, BDlna_ProtocolInfo *info)
{
    // Four fields at most, so further colons stay within the last; null gives no fields. For
    // http-get:*:image/jpeg:DLNA.ORG_CI=1 the format is image/jpeg and both flags are true. A star
    // counts as no format.
    g_auto(GStrv) fields = g_strsplit(text ? text : "", ":", 4);
    const unsigned count = g_strv_length(fields);
    info->contentFormat = count > 2 && !g_str_equal(fields[2], "*") ? fields[2] : "";
    info->isConverted = count > 3 && std::strstr(fields[3], "DLNA.ORG_CI=1");
    info->isImage = g_ascii_strncasecmp(info->contentFormat.c_str(), "image", 5) == 0;
}
