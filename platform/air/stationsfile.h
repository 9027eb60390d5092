#pragma once

/// The JSON file that lists the stations. The box's own, once a command has changed the air, holds over the
/// one that the build brings. All of these throw a std::exception that says what is wrong.

#include <air/station.h>

#include <json/value.h>

namespace velmo::air {

/// With the paths of films and recordings made absolute.
Json::Value readStationsFile(const std::string &path);
Json::Value readCurrentStations();
/// Refuses a list that toStations() would.
void writeCurrentStations(const Json::Value &list);
void restoreDefaultStations();

/// Leaves out those that are "off".
Stations toStations(const Json::Value &list);
unsigned toHertz(double mhz);
std::string toText(const Json::Value &value);

} // namespace velmo::air
