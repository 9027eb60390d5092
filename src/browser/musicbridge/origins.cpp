#include "origins.h"

#include <sstream>

bool listsOrigin(std::istream &list, const std::string &protocol, const std::string &host, int port)
{
    for (std::string line; std::getline(list, line);) {
        std::istringstream words(line);
        std::string listed[3];
        words >> listed[0] >> listed[1] >> listed[2];
        if (listed[0] == protocol && listed[1] == host && listed[2] == std::to_string(port))
            return true;
    }
    return false;
}
