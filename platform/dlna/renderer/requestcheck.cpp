/*
 * Vets a SOAP call and sets an error status on it, 400 or 412, when it must not be handled
 * further. The search for an endless tag comes first, on the raw text, so that such a body never
 * reaches the XML parser.
 */
#include "requestcheck.h"

#include "core/xml.h"

#include <libxml/parser.h>

#include <memory>
#include <string>

namespace velmo::bdlna {

namespace {

// A null parent gives null, so lookups can be chained without checks between them. libxml2 keeps
// the prefix out of the name: "s:Body" matches "Body".
const xmlNode *childNamed(const xmlNode *parent, const char *name)
{
    const xmlNode *child = parent ? parent->children : nullptr;
    while (child && !xmlStrEqual(child->name, BAD_CAST name))
        child = child->next;
    return child;
}

} // namespace

void refuseHarmfulCall(SoupServerMessage *message)
{
    const SoupMessageBody *body = soup_server_message_get_request_body(message);
    if (body->data && hasEndlessTag({body->data, size_t(body->length)}))
        return soup_server_message_set_status(message, SOUP_STATUS_BAD_REQUEST, nullptr);

    const char *header =
        soup_message_headers_get_one(soup_server_message_get_request_headers(message), "SOAPAction");
    const std::string call = header ? header : "";
    const size_t mark = call.find('#');
    if (mark == call.npos)
        return;

    // "urn:x:1#Play" in quotes gives Play; without a closing quote the rest of the header is
    // taken.
    const std::string action = call.substr(mark + 1, call.rfind('"') - mark - 1);
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> tree(
        xmlReadMemory(body->data, int(body->length), nullptr, nullptr,
                      XML_PARSE_RECOVER | XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING),
        xmlFreeDoc);
    const auto *document = reinterpret_cast<const xmlNode *>(tree.get());
    if (!childNamed(childNamed(childNamed(document, "Envelope"), "Body"), action.c_str()))
        soup_server_message_set_status(message, SOUP_STATUS_PRECONDITION_FAILED, nullptr);
}

} // namespace velmo::bdlna
