#pragma once

#include "livetv/tuner/transponder.h"

#include <nexus/types.h>

#include <map>
#include <memory>

namespace velmo {

class TVTunerService;

/// Reads the PAT and the programme maps of the frequency on which a built-in tuner is locked, and after that
/// each new version of them as it comes; of the guide's master table it only tells that there is one. The
/// chip holds back what has been read, so that a station which changes nothing costs nothing. Used by one
/// thread.
class MapFollower {
public:
    /// Of the programmes that the service's scan settings name. The callback comes when there is something
    /// to read.
    MapFollower(TVTunerService &service, const NEXUS_CallbackDesc &dataReady);
    ~MapFollower();

    /// The service hears of each table that has come before the call returns.
    void read();

private:
    class Table;

    TVTunerService &m_service;
    const NEXUS_CallbackDesc m_dataReady;
    const std::unique_ptr<Table> m_pat;
    const std::unique_ptr<Table> m_guide;
    /// By programme.
    std::map<uint, std::unique_ptr<Table>> m_maps;
};

} // namespace velmo
