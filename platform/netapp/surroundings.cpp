#include "surroundings.h"

#include <json/json.h>

#include <fcntl.h>
#include <fstream>
#include <system_error>
#include <unistd.h>

namespace velmo::netapp {

namespace {

const std::string path = std::string(Surroundings::folder) + "/network.json";

Json::Value describe(const std::vector<AccessPoint> &accessPoints, bool withPasswords)
{
    Json::Value list(Json::arrayValue);
    for (const AccessPoint &point : accessPoints) {
        Json::Value &entry = list.append(Json::objectValue);
        entry["ssid"] = point.ssid;
        entry["level"] = point.level;
        entry["hidden"] = point.hidden;
        entry["off"] = point.off;
        if (withPasswords)
            entry["password"] = point.password;
        else
            entry["open"] = point.password.empty();
    }
    return list;
}

std::string toText(const Json::Value &value)
{
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "  ";
    writer["emitUTF8"] = true; // Names stay the bytes that they are.
    return Json::writeString(writer, value);
}

} // namespace

Surroundings Surroundings::read()
try {
    Json::Value root;
    if (std::ifstream file(path); file)
        file >> root;
    Surroundings surroundings{root.get("cable", true).asBool(), {}};
    for (const Json::Value &entry : root["accessPoints"]) {
        surroundings.accessPoints.push_back({entry["ssid"].asString(), entry["password"].asString(),
                                             entry.get("level", 4).asInt(), entry["hidden"].asBool(),
                                             entry["off"].asBool()});
    }
    return surroundings;
} catch (const Json::Exception &error) {
    std::fprintf(stderr, "netapp: %s is damaged: %s\n", path.c_str(), error.what());
    return {};
}

void Surroundings::write() const
{
    Json::Value root;
    root["cable"] = cable;
    root["accessPoints"] = describe(accessPoints, true);
    const std::string text = toText(root) + '\n';

    std::string draft = path + ".XXXXXX";
    const int file = mkostemp(draft.data(), O_CLOEXEC);
    const bool written = file >= 0 && ::write(file, text.data(), text.size()) == ssize_t(text.size()) &&
                         std::rename(draft.c_str(), path.c_str()) == 0;
    const int error = errno;
    close(file);
    if (!written) {
        unlink(draft.c_str());
        throw std::system_error(error, std::generic_category(), "cannot write " + path);
    }
}

std::string Surroundings::listAccessPoints() const
{
    return toText(describe(accessPoints, false));
}

} // namespace velmo::netapp
