/*
 * Carries out the words after "tvctl air" on the stored list of stations. execute() looks for the
 * table row that fits the name and the number of arguments, and runs its function. Adding and
 * setting read the whole list, change it and write it back last, so that a command that throws
 * earlier leaves it as it was. Recording leaves the list alone and writes a station's packets to a
 * file.
 */
#include <air/commands.h>

#include "recording.h"
#include "stationsfile.h"

#include <air/multiplex.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>

namespace velmo::air {

namespace {

using namespace std::chrono_literals;
using Words = std::vector<std::string>;

// The whole word must be a finite number: "57x", "nan" and "1e999" are refused. The empty word
// needs its own check, because strtod() stops at its end too.
double toNumber(const std::string &word)
{
    char *end = nullptr;
    const double number = std::strtod(word.c_str(), &end);
    if (word.empty() || *end || !std::isfinite(number))
        throw std::runtime_error('"' + word + "\" is no number");
    return number;
}

// Compares in hertz, so that "57" and "57.0" mean the same station.
bool isAt(const Json::Value &station, const std::string &mhz)
{
    return toHertz(station["mhz"].asDouble()) == toHertz(toNumber(mhz));
}

std::runtime_error noStation(const std::string &mhz)
{
    return std::runtime_error("no station at " + mhz + " MHz");
}

std::string list()
{
    Json::Value shown(Json::arrayValue);
    for (Json::Value entry : readCurrentStations()) {
        if (entry["off"].asBool())
            continue;
        // Needed even for a station that is on, because asking for entry["off"] above has added a
        // null member where there was none.
        entry.removeMember("off");
        const Station defaults;
        entry["modulation"] = entry.get("modulation", "8-VSB");
        entry["level"] = entry.get("level", defaults.level);
        entry["quality"] = entry.get("quality", defaults.quality);
        // Asked first, because the loop's entry["channels"] would add the member to a station that
        // has none.
        if (entry.isMember("channels"))
            for (Json::Value &channel : entry["channels"])
                channel.removeMember("shows");
        shown.append(entry);
    }
    return toText(shown);
}

void add(const std::string &mhz, const std::string &file, const char *modulation)
{
    Json::Value station;
    station["mhz"] = toNumber(mhz);
    station["modulation"] = modulation;
    // Made absolute, because whoever reads the list may run in another directory.
    station["recording"] = std::filesystem::absolute(file).string();
    // A file that was written anew is another station to those who are tuned to it.
    station["added"] = Json::Int64(now().count());
    if (!std::filesystem::exists(file))
        throw std::runtime_error("the box has no file " + file);
    if (!Recording::of(file))
        throw std::runtime_error(file + " is no transport stream that can be read");

    // The list is built anew without any station at this frequency, so the new one replaces it and
    // stands last.
    Json::Value stations(Json::arrayValue);
    for (const Json::Value &other : readCurrentStations())
        if (!isAt(other, mhz))
            stations.append(other);
    stations.append(station);
    writeCurrentStations(stations);
}

/// Also switches it on, unless that is what is set.
void set(const std::string &mhz, const char *key, const Json::Value &value)
{
    Json::Value stations = readCurrentStations();
    bool found = false;
    for (Json::Value &station : stations) {
        if (isAt(station, mhz)) {
            // Must come before the key is set. The command "off" sets this same member to true,
            // and in the other order would have no effect.
            station["off"] = false;
            station[key] = value;
            found = true;
        }
    }
    if (!found)
        throw noStation(mhz);
    writeCurrentStations(stations);
}

/// What the station will send from now on; it doesn't take that long.
void record(const std::string &mhz, double seconds, const std::string &path)
{
    const Stations stations = toStations(readCurrentStations());
    const auto station = std::find_if(stations.begin(), stations.end(), [&](const Station &each) {
        return each.frequency == toHertz(toNumber(mhz));
    });
    if (station == stations.end())
        throw noStation(mhz);
    if (seconds <= 0 || seconds > 24 * 3600)
        throw std::runtime_error("a recording lasts for more than no time and for at most a day");

    // Each read begins where the last one ended. As `from` is excluded and `to` included, no
    // packet is lost or written twice at the seam.
    constexpr Time slice = 2ms;
    Multiplex multiplex(*station);
    std::ofstream file(path, std::ios::binary);
    transport::Bytes packets;
    const Time start = now();
    // Rounded up, and the loop takes whole slices: 0.003 seconds become two slices, 4 ms.
    const Time end = start + std::chrono::ceil<Time>(std::chrono::duration<double>(seconds));
    for (Time time = start; time < end && file; time += slice) {
        multiplex.read(time, time + slice, packets);
        file.write(reinterpret_cast<const char *>(packets.data()), std::streamsize(packets.size()));
    }
    // Also catches a path that couldn't be opened and a write that failed: both end the loop early
    // and leave the stream in its failed state.
    if (!file.flush())
        throw std::runtime_error("cannot write " + path);
}

// The number of arguments doesn't count the command's name, but `run` gets all the words, so its
// first argument is words[1].
struct Command {
    const char *name;
    size_t arguments;
    void (*run)(const Words &);
};

const Command commands[] = {
    {"clear", 0, [](const Words &) { writeCurrentStations(Json::arrayValue); }},
    {"reset", 0, [](const Words &) { restoreDefaultStations(); }},
    {"load", 1, [](const Words &words) { writeCurrentStations(readStationsFile(words[1])); }},
    {"add", 2, [](const Words &words) { add(words[1], words[2], "8-VSB"); }},
    {"cable", 2, [](const Words &words) { add(words[1], words[2], "QAM"); }},
    {"level", 2, [](const Words &words) { set(words[1], "level", toNumber(words[2])); }},
    {"quality", 2, [](const Words &words) { set(words[1], "quality", toNumber(words[2])); }},
    {"off", 1, [](const Words &words) { set(words[1], "off", true); }},
    {"on", 1, [](const Words &words) { set(words[1], "off", false); }},
    {"record", 3, [](const Words &words) { record(words[1], toNumber(words[2]), words[3]); }},
};

} // namespace

// Only the list, for no words at all, gives text to print; commands that succeed answer with an
// empty string. A known name with the wrong number of arguments is refused like an unknown one.
std::string execute(const Words &words)
{
    if (words.empty())
        return list();
    for (const Command &command : commands) {
        if (words[0] == command.name && words.size() == 1 + command.arguments) {
            command.run(words);
            return {};
        }
    }
    throw std::runtime_error("the air knows no \"" + words[0] + "\" with these arguments");
}

} // namespace velmo::air
