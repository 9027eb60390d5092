#pragma once

/// Reading XML that others have written, as far as anything can be made out. What GUPnP parses comes this way
/// too: xml.cpp defines xmlRecoverMemory() in libxml2's place.

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <string_view>

namespace velmo::bdlna {

using XmlTree = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

/// No bytes keep it busy for long. A stray byte counts as Latin-1; an ampersand or a "<" that begins nothing
/// is text. Null for a tag of more than 64 attributes.
XmlTree parseXml(std::string_view document);

/// Its first child element of exactly that name; null without one, or without a parent.
const xmlNode *childNamed(const xmlNode *parent, std::string_view name);
/// Whatever its prefix, which the parser leaves in the name when the document hasn't declared it.
bool isNamed(const xmlChar *name, std::string_view wanted);
/// The first element of that name among these nodes and what they hold; null without one.
const xmlNode *findElement(const xmlNode *first, std::string_view name);
/// Frees the content of a node.
std::string take(xmlChar *content);

} // namespace velmo::bdlna
