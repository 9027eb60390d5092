#pragma once

#include <istream>
#include <string>

/// Whether a line of the list is exactly this origin: "protocol host port". Other lines are skipped.
bool listsOrigin(std::istream &list, const std::string &protocol, const std::string &host, int port);
