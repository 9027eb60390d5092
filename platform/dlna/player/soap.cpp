/*
 * Writes the envelope that calls an action and reads the one that answers it, both against the
 * same BUPnPAction: inputs go out as escaped text, outputs are filled in place.
 */
#include "soap.h"

#include "core/owners.h"
#include "core/xml.h"

namespace velmo::bdlna {

std::string soapRequest(const BUPnPAction &action)
{
    std::string arguments;
    for (const BUPnPAction::Argument &argument : action.arguments) {
        if (!argument.isOutput)
            arguments += '<' + argument.name + '>' + escaped(argument.value) + "</" + argument.name + '>';
    }
    return "<?xml version=\"1.0\"?><s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\" "
           "s:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"><s:Body><u:" +
           action.name + " xmlns:u=\"" + action.serviceType + "\">" + arguments + "</u:" + action.name +
           "></s:Body></s:Envelope>";
}

int readSoapAnswer(std::string_view document, BUPnPAction &action)
{
    const XmlTree tree = parseXml(document);
    const xmlNode *root = tree ? tree->children : nullptr;
    // The response element decides success: for an action "Play" it is "PlayResponse". Without it,
    // a positive errorCode is returned as it stands, so 701 gives 701; text that is no number
    // becomes 0 and ends as eBadAnswer.
    const xmlNode *answer = findElement(root, action.name + "Response");
    if (!answer) {
        const int fault = atoi(take(xmlNodeGetContent(findElement(root, "errorCode"))).c_str());
        return fault > 0 ? fault : BDlna_Error_eBadAnswer;
    }
    // Outputs are found by name, so their order in the answer doesn't matter.
    for (BUPnPAction::Argument &argument : action.arguments) {
        if (argument.isOutput)
            argument.value = take(xmlNodeGetContent(findElement(answer->children, argument.name)));
    }
    return BDlna_Error_eSuccess;
}

} // namespace velmo::bdlna
