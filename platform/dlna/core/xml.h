#pragma once

/// Reading XML that others have written, as far as anything can be made out. What GUPnP parses comes this way
/// too: xml.cpp defines xmlRecoverMemory() in libxml2's place.

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <string_view>

namespace velmo::bdlna {

using XmlTree = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

/// Names are without their prefixes. No bytes keep it busy for long. A stray byte counts as Latin-1; an
/// ampersand or a "<" that begins nothing is text. Null for a document without an element.
XmlTree parseXml(std::string_view document);

bool isNamed(const xmlChar *name, std::string_view wanted);
/// Its first child element of that name; null without one, or without a parent.
const xmlNode *childNamed(const xmlNode *parent, std::string_view name);
/// The first element of that name among these nodes and what they hold; null without one.
const xmlNode *findElement(const xmlNode *first, std::string_view name);
/// Frees the content of a node.
std::string take(xmlChar *content);

} // namespace velmo::bdlna
