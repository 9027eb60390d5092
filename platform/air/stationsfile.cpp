/*
 * Turns the JSON list of stations into Station values and keeps the current list ready. stations()
 * compares the file's inode, size and time with those last seen and reads again only when they
 * differ. readStationsFile() parses and makes paths absolute; toStations() then checks the values
 * on their way into the structs. Errors go up to the caller, except in stations(), which reports
 * them and keeps the list it had.
 */
#include "stationsfile.h"

#include <json/reader.h>
#include <json/writer.h>

#include <sys/stat.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <mutex>
#include <utility>

namespace velmo::air {

namespace {

namespace fs = std::filesystem;

constexpr char defaultFile[] = "/opt/velmo/air/stations.json";
constexpr char ownFile[] = "/var/air.json";

const char *currentFile()
{
    return access(ownFile, F_OK) == 0 ? ownFile : defaultFile;
}

template <class Value>
Value oneOf(const std::map<std::string, Value> &names, const std::string &name)
{
    const auto found = names.find(name);
    if (found == names.end())
        throw std::runtime_error("unknown word \"" + name + '"');
    return found->second;
}

double numberIn(const Json::Value &object, const char *key, double fallback, double least, double most)
{
    const double number = object.get(key, fallback).asDouble();
    // Put this way round, the test refuses NaN too. The fallback is tested as well: a station
    // without "mhz" gets 0, which is below 40, and is refused.
    if (!(number >= least && number <= most))
        throw std::runtime_error('"' + std::string(key) + "\" is out of range");
    return number;
}

std::vector<std::string> toTexts(const Json::Value &list)
{
    std::vector<std::string> texts;
    for (const Json::Value &text : list)
        texts.push_back(text.asString());
    return texts;
}

Faults toFaults(const Json::Value &object)
{
    Faults faults;
    for (const std::string &part : object.getMemberNames())
        faults[part] = oneOf<Fault>({{"silent", Fault::Silent}, {"cut", Fault::Cut}, {"crc", Fault::Crc}},
                                    object[part].asString());
    return faults;
}

Channel toChannel(const Json::Value &entry, unsigned place)
{
    Channel channel;
    const std::string number = entry["number"].asString();
    if (!number.empty() && std::sscanf(number.c_str(), "%3u.%3u", &channel.major, &channel.minor) != 2)
        throw std::runtime_error('"' + number + "\" is no channel number");
    channel.name = entry["name"].asString();
    channel.longName = entry["longName"].asString();
    channel.film = entry["film"].asString();
    channel.languages =
        entry.isMember("languages") ? toTexts(entry["languages"]) : std::vector<std::string>{"eng"};
    channel.scrambled = entry["scrambled"].asBool();
    // The least length, 0.05 minutes or 3 s, keeps a show from taking no time at all.
    for (const Json::Value &show : entry["shows"])
        channel.shows.push_back({show["title"].asString(), numberIn(show, "minutes", 30, 0.05, 24 * 60),
                                 show["rating"].asString(), toTexts(show["episodes"])});
    channel.start = entry["start"].asInt64();
    channel.faults = toFaults(entry["faults"]);

    // The channel at place 1 gets 0x40 for its PMT and 0x41 for its picture. Its sound begins at
    // 0x44, which leaves room for twelve sound tracks before the next channel's 0x50.
    const unsigned base = 0x30 + 0x10 * place;
    channel.program = unsigned(numberIn(entry, "program", place + 1, 1, 0xFFFF));
    channel.pmtPid = unsigned(numberIn(entry, "pmtPid", base, 0x10, 0x1CFF));
    channel.firstPid = unsigned(numberIn(entry, "firstPid", base + 1, 0x10, 0x1CF0));
    return channel;
}

Station toStation(Json::Value entry)
{
    Station station;
    station.frequency = toHertz(numberIn(entry, "mhz", 0, 40, 1002));
    station.modulation = oneOf<Modulation>({{"8-VSB", Modulation::Vsb}, {"QAM", Modulation::Qam}},
                                           entry.get("modulation", "8-VSB").asString());
    station.level = numberIn(entry, "level", station.level, -200, 100);
    station.quality = numberIn(entry, "quality", station.quality, 0, 100);
    station.recording = entry["recording"].asString();
    for (const Json::Value &channel : entry["channels"])
        station.channels.push_back(toChannel(channel, station.channels.size()));
    station.eventTables = unsigned(numberIn(entry, "eventTables", station.eventTables, 0, 128));
    station.gpsOffset = unsigned(numberIn(entry, "gpsOffset", station.gpsOffset, 0, 255));
    station.clockAhead = entry["clockAhead"].asInt();
    station.version = uint8_t(numberIn(entry, "version", 0, 0, 31));
    station.faults = toFaults(entry["faults"]);

    // The entry is a copy, so the caller's list keeps both. Json::Value sorts its members, so
    // their order in the file does not alter the text.
    entry.removeMember("level");
    entry.removeMember("quality");
    station.identity = toText(entry);
    return station;
}

} // namespace

Json::Value readStationsFile(const std::string &path)
{
    std::ifstream file(path);
    Json::Value list;
    std::string error;
    if (!file)
        throw std::runtime_error("cannot read " + path);
    if (!Json::parseFromStream(Json::CharReaderBuilder(), file, &list, &error) || !list.isArray())
        throw std::runtime_error(path + " is no list of stations: " + error);

    // An absolute path stays as it is. A relative one has to be resolved here, as
    // writeCurrentStations() may store the list in another folder, from where it would lead
    // elsewhere.
    const auto resolve = [folder = fs::absolute(path).parent_path()](Json::Value &entry, const char *key) {
        if (entry.isMember(key))
            entry[key] = (folder / entry[key].asString()).string();
    };
    for (Json::Value &station : list) {
        resolve(station, "recording");
        // Without this test, operator[] would add an empty "channels" to a station that has none.
        if (station.isMember("channels"))
            for (Json::Value &channel : station["channels"])
                resolve(channel, "film");
    }
    return list;
}

Json::Value readCurrentStations()
{
    return readStationsFile(currentFile());
}

void writeCurrentStations(const Json::Value &list)
{
    // Called only for what it throws; entries that are "off" pass unchecked.
    toStations(list);
    // In the folder of the real file, so that the rename swaps them in one step and a reader gets
    // either the old list or the new one. The flush by endl lets the test below notice a full
    // disk.
    const std::string draft = ownFile + ('.' + std::to_string(getpid()));
    if (!(std::ofstream(draft) << toText(list) << std::endl))
        throw std::runtime_error("cannot write " + draft);
    fs::rename(draft, ownFile);
}

void restoreDefaultStations()
{
    fs::remove(ownFile);
}

Stations toStations(const Json::Value &list)
{
    Stations stations;
    for (const Json::Value &entry : list)
        if (!entry["off"].asBool())
            stations.push_back(toStation(entry));
    return stations;
}

unsigned toHertz(double mhz)
{
    // Rounds, as few decimal fractions are exact in a double and cutting could lose 1 Hz.
    return unsigned(std::llround(mhz * 1e6));
}

std::string toText(const Json::Value &value)
{
    Json::StreamWriterBuilder format;
    format["indentation"] = "  ";
    format["commentStyle"] = "None";
    format["enableYAMLCompatibility"] = true;
    format["emitUTF8"] = true;
    // Nine significant digits keep 473.309441 MHz exact to the Hz.
    format["precision"] = 9;
    return Json::writeString(format, value);
}

std::shared_ptr<const Stations> stations()
{
    // Never destroyed: tuners may still ask while the process exits.
    static struct Cache {
        std::mutex mutex;
        std::tuple<ino_t, off_t, time_t, long> edition;
        // Begins as an empty list, so that the answer is not null even if the first reading fails.
        std::shared_ptr<const Stations> stations = std::make_shared<Stations>();
    } &cache = *new Cache;

    const std::lock_guard lock(cache.mutex);
    struct stat file = {};
    stat(currentFile(), &file);
    // A file that was renamed into place has another inode, so it is noticed even at the same
    // size.
    const std::tuple edition(file.st_ino, file.st_size, file.st_mtim.tv_sec, file.st_mtim.tv_nsec);
    // The new edition is kept before the file is read, so a faulty file is reported once and not
    // tried again until it changes.
    if (std::exchange(cache.edition, edition) != edition) {
        try {
            cache.stations = std::make_shared<Stations>(toStations(readCurrentStations()));
        } catch (const std::exception &error) {
            std::cerr << "the air stays as it was: " << error.what() << '\n';
        }
    }
    return cache.stations;
}

} // namespace velmo::air
