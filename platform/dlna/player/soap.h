#pragma once

#include <bdlna/dmp.h>

#include <string_view>

namespace velmo::bdlna {

/// The document that calls an action.
std::string soapRequest(const BUPnPAction &action);

/// Fills in the arguments that come out. Gives an error of the kit, or that of the server's fault.
int readSoapAnswer(std::string_view document, BUPnPAction &action);

} // namespace velmo::bdlna
