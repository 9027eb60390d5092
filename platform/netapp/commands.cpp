#include <netapp/commands.h>

#include "surroundings.h"

#include <algorithm>
#include <stdexcept>

namespace velmo::netapp {

namespace {

using Words = std::vector<std::string>;

void require(bool condition, const std::string &complaint)
{
    if (!condition)
        throw std::runtime_error(complaint);
}

void changeAccessPoints(std::vector<AccessPoint> &points, const Words &words)
{
    const std::string &verb = words[1];
    if (verb == "clear" && words.size() == 2)
        return points.clear();
    require(words.size() == 3 || (words.size() == 4 && (verb == "add" || verb == "level")),
            "wifi " + verb + " has other arguments");

    const std::string &ssid = words[2];
    const std::string argument = words.size() == 4 ? words[3] : "";
    auto point = std::find_if(points.begin(), points.end(), [&](auto &known) { return known.ssid == ssid; });
    if (verb == "add") {
        require(!ssid.empty() && ssid.size() <= 32 && argument.size() <= 64,
                "a name has 1 to 32 bytes, and a password at most 64");
        (point == points.end() ? points.emplace_back() : *point) = {ssid, argument};
        return;
    }

    require(point != points.end(), "no access point is named " + ssid);
    if (verb == "on" || verb == "off") {
        point->off = verb == "off";
    } else if (verb == "hide") {
        point->hidden = true;
    } else {
        require(verb == "level", "there is no command wifi " + verb);
        require(argument.size() == 1 && argument >= "0" && argument <= "4", "a level goes from 0 to 4");
        point->level = std::stoi(argument);
    }
}

} // namespace

std::string execute(const Words &words)
{
    Surroundings surroundings = Surroundings::read();
    if (words == Words{"wifi"})
        return surroundings.listAccessPoints();

    if (words.at(0) == "wifi") {
        changeAccessPoints(surroundings.accessPoints, words);
    } else {
        require(words == Words{"cable", "on"} || words == Words{"cable", "off"}, "cable takes on or off");
        surroundings.cable = words[1] == "on";
    }
    surroundings.write();
    return {};
}

} // namespace velmo::netapp
