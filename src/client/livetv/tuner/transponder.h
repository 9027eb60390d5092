#pragma once

/// What a scan finds on one frequency, as plain values. Frequencies are in Hz; 0 stands for none.

#include <QString>
#include <QVector>

#include <algorithm>
#include <map>
#include <vector>

namespace velmo {

/// One audio stream of a programme.
struct AudioChannel {
    int pid = 0;
    int streamType = 0;
    /// ISO 639 codes, one for each language descriptor, without a separator.
    QString language;
};

/// One programme.
struct Service {
    /// As broadcast, which may be with blanks at the end.
    QString name;
    uint frequency = 0;
    uint programNumber = 0;
    /// 0 while the station doesn't list the programme.
    uint pmtPid = 0;
    int sourceId = 0;
    /// "7.1"; empty when unknown.
    QString virtualChannelId;
    /// 0 without a picture, when scrambled, and until the programme's map has been read for the first time.
    uint videoPid = 0;
    uint videoStreamType = 0;
    /// By PID.
    std::map<int, AudioChannel> audioChannels;
    bool recordable = false;
    /// Its map has been read since the tuner came to this frequency.
    bool pmtScanned = false;
};

/// One frequency and its programmes, in the order in which they were found.
struct Transponder {
    uint frequency = 0;
    std::vector<Service> services;
    uint patVersion = 0;

    /// Null when it has no such programme.
    const Service *find(uint programNumber) const
    {
        const auto found = std::find_if(services.begin(), services.end(), [&](const Service &service) {
            return service.programNumber == programNumber;
        });
        return found == services.end() ? nullptr : &*found;
    }
    bool scanned(uint programNumber) const
    {
        const Service *service = find(programNumber);
        return service && service->pmtScanned;
    }
};

/// What to read of the frequency on which a tuner is locked.
struct ScanSettings {
    uint frequency = 0;
    /// Empty for all that the frequency carries.
    QVector<uint> programs;
    /// Also read the names and channel numbers.
    bool scanVct = true;
    /// Look at each programme's video packets, and pass over those that are scrambled.
    bool scrambledTest = false;
};

} // namespace velmo
