#pragma once

/// Reading XML that others have written, as far as anything can be made out.

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <string_view>

namespace velmo::bdlna {

/// Whether a tag is so long that a parser, which compares each of its attributes with all others, would take
/// minutes for it.
bool hasEndlessTag(std::string_view document);

/// The same UTF-8 document without what stops a parser: a stray byte counts as Latin-1, a forbidden character
/// is dropped, and an ampersand that begins no reference is text. Empty for one with an endless tag.
std::string repairedXml(std::string_view document);

using XmlTree = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

/// Null when there is no element at all.
XmlTree parseXml(const std::string &document);

/// Whatever its prefix, which the parser leaves in the name when the document hasn't declared it.
bool isNamed(const xmlChar *name, std::string_view wanted);
/// The first element of that name among these nodes and what they hold; null without one.
const xmlNode *findElement(const xmlNode *first, std::string_view name);
/// Frees the content of a node.
std::string take(xmlChar *content);

} // namespace velmo::bdlna
