#pragma once

/// The XML that a renderer sends.

#include "services.h"

namespace velmo::bdlna {

/// It names the description of a service "/NAME.xml".
std::string deviceDescription(const BUPnPDeviceInfo &info, const std::vector<const Service *> &services);
std::string serviceDescription(const Service &service);
std::string lastChangeEvent(const Service &service, const Values &variables);

} // namespace velmo::bdlna
