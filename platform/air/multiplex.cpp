/*
 * Puts together what one station sends: a strand for the tables and one for each film that can be
 * read. The constructor gives the film's tracks their PIDs on the air and hands the same numbers
 * to the film's Loop as routes and to the Carousel as programmes. read() then gathers the packets
 * of a span from the strands. A station with a recording has that one Loop in the place of the
 * tables.
 */
#include <air/multiplex.h>

#include "loop.h"
#include "tables/carousel.h"

#include <algorithm>
#include <iostream>

namespace velmo::air {

namespace {

std::shared_ptr<const Recording> open(const std::string &path)
{
    auto recording = Recording::of(path);
    if (!recording)
        std::cerr << "the air goes without " << path << ", which can't be read\n";
    return recording;
}

/// A channel without a film is a data service.
Programme programmeOf(const Channel &channel, const Recording *film, Loop::Routes &routes)
{
    Programme programme{channel};
    if (!film) {
        programme.tracks.push_back({Track::data, channel.firstPid, {}});
        return programme;
    }
    // By custom the sound follows the picture at some distance.
    unsigned soundPid = channel.firstPid + 3;
    // Languages go to the sound tracks in turn; a track beyond the list gets an empty one.
    auto language = channel.languages.begin();
    for (const auto &[type, filmPid] : film->tracks()) {
        Track track{type, channel.firstPid, {}};
        if (!track.isVideo()) {
            track.pid = soundPid++;
            track.language = language != channel.languages.end() ? *language++ : "";
        }
        if (filmPid == film->clockPid())
            programme.clockPid = track.pid;
        // A track with a fault stays in the programme but gets no route, so that Loop drops its
        // packets.
        if (!channel.faults.count(track.isVideo() ? "video" : "audio"))
            routes[filmPid] = track.pid;
        programme.tracks.push_back(track);
    }
    return programme;
}

} // namespace

Multiplex::Multiplex(const Station &station)
{
    if (!station.recording.empty()) {
        if (const auto recording = open(station.recording))
            m_tables = std::make_unique<Loop>(recording);
        return;
    }

    std::vector<Programme> programmes;
    for (const Channel &channel : station.channels) {
        const auto film = channel.film.empty() ? nullptr : open(channel.film);
        Loop::Routes routes;
        programmes.push_back(programmeOf(channel, film.get(), routes));
        if (film)
            m_films.push_back(std::make_unique<Loop>(film, routes, channel.scrambled));
    }
    m_tables = std::make_unique<Carousel>(station, std::move(programmes));
}

void Multiplex::read(Time from, Time to, transport::Bytes &packets, bool tablesOnly)
{
    packets.clear();
    // Null when the station's recording could not be read; it then sends nothing.
    if (m_tables)
        m_tables->send(from, to, packets);
    // A film that was left out for a while seeks to the right packet when it is next asked.
    if (!tablesOnly)
        for (const auto &film : m_films)
            film->send(from, to, packets);
}

} // namespace velmo::air
