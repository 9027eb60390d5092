#pragma once

/// What is on the air. The members have the names that they have in a stations file, of which
/// platform/air/stations.json is the example.

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace velmo::air {

enum class Modulation { Vsb, Qam };

/// What a station does wrong with a table or a track: "silent" never sends it, "cut" sends the first half of
/// each section, and "crc" a wrong CRC.
enum class Fault { Silent, Cut, Crc };
/// A station's are "pat", "mgt", "vct", "stt", "eit" and "ett"; a channel's "pmt", "video" and "audio".
using Faults = std::map<std::string, Fault>;

struct Show {
    std::string title;
    double minutes = 30;
    /// "TV-Y" to "TV-MA", "G" to "NC-17", or empty.
    std::string rating;
    /// The descriptions, which its airings take in turn.
    std::vector<std::string> episodes;
};

struct Channel {
    /// In the file, "number": "7.1". Without one the channel is not in the VCT.
    unsigned major = 0;
    unsigned minor = 0;
    /// Up to seven characters.
    std::string name;
    std::string longName;
    /// A transport stream of one programme, which is looped. A channel without one is a data service.
    std::string film;
    /// Of the film's sound tracks, in their order; the first is that of the guide too.
    std::vector<std::string> languages;
    bool scrambled = false;
    /// They follow each other for ever, the first one beginning at `start`, in seconds since 1970.
    std::vector<Show> shows;
    int64_t start = 0;
    Faults faults;

    /// As a rule the channel's place in its station decides these. Its tracks' PIDs follow `firstPid`.
    unsigned program = 0;
    unsigned pmtPid = 0;
    unsigned firstPid = 0;
};

struct Station {
    /// The centre, in Hz; in the file, "mhz".
    unsigned frequency = 0;
    /// "8-VSB" or "QAM".
    Modulation modulation = Modulation::Vsb;
    /// In dBm.
    double level = -50;
    /// The signal-to-noise ratio in dB. Close to what the modulation needs, packets are damaged.
    double quality = 36;

    /// A recorded transport stream, which is looped with its own tables; it stands in for all below.
    std::string recording;

    std::vector<Channel> channels;
    /// How many EITs of three hours it sends, the later the more seldom, as real stations do. Without any it
    /// sends no PSIP at all, as on many cables.
    unsigned eventTables = 8;
    unsigned gpsOffset = 18;
    /// By how many seconds its clock is wrong. Its programmes come at the right times all the same.
    int clockAhead = 0;
    /// Of its tables, but for the VCT. Who is tuned to it keeps the lock when a new one comes.
    uint8_t version = 0;
    Faults faults;

    /// Its entry in the file without level and quality: while that stays, so does its stream.
    std::string identity;
};

using Stations = std::vector<Station>;

/// The stations that send now; cheap enough to be asked often, from any thread. Never null.
std::shared_ptr<const Stations> stations();

} // namespace velmo::air
