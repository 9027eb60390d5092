#include "catalogue.h"

namespace velmo::music {

namespace {

sp_albumtype albumTypeOf(const std::string &name)
{
    const std::vector<std::string> names = {"album", "single", "compilation"};
    return sp_albumtype(std::find(names.begin(), names.end(), name) - names.begin());
}

} // namespace

Catalogue::News Catalogue::refresh()
{
    const bool isMusicNew = m_music.refresh();
    if (isMusicNew)
        readMusic();
    return {isMusicNew, refreshPeople()};
}

void Catalogue::readMusic()
{
    artists.unlistAll();
    albums.unlistAll();
    tracks.unlistAll();
    for (const Json::Value &record : member(m_music.content(), "artists")) {
        sp_artist *artist = artists.list(text(record, "id"));
        artist->name = text(record, "name");
        artist->portrait = pictureOf(text(record, "portrait"));
    }
    for (const Json::Value &record : member(m_music.content(), "albums"))
        readAlbum(*albums.list(text(record, "id")), record);
    for (sp_playlist *playlist : playlists.listed())
        tell(playlist, &sp_playlist_callbacks::playlist_metadata_updated);
}

void Catalogue::readAlbum(sp_album &album, const Json::Value &record)
{
    album.name = text(record, "name");
    album.artist = artists[text(record, "artist")];
    album.type = albumTypeOf(text(record, "type"));
    album.year = number(record, "year");
    album.cover = pictureOf(text(record, "cover"));
    album.copyrights = texts(record, "copyrights");
    album.tracks.clear();

    std::map<int, int> tracksOnDisc;
    for (const Json::Value &line : member(record, "tracks")) {
        sp_track *track = album.tracks.emplace_back(tracks.list(text(line, "id")));
        track->name = text(line, "name");
        track->album = &album;
        track->artists = {album.artist};
        for (const std::string &guest : texts(line, "guests"))
            track->artists.push_back(artists[guest]);
        track->file = text(line, "file");
        track->disc = std::max(number(line, "disc"), 1);
        track->index = ++tracksOnDisc[track->disc];
        track->duration = std::max(number(line, "duration"), 0);
        track->popularity = std::clamp(number(line, "popularity"), 0, 100);
    }
}

Picture Catalogue::pictureOf(const std::string &file)
{
    if (file.empty())
        return {};
    ImageId id;
    std::copy_n(digestOf(file).begin(), id.size(), id.begin());
    m_pictures[id] = file;
    return id;
}

std::string Catalogue::fileOf(const ImageId &id) const
{
    const auto found = m_pictures.find(id);
    return found == m_pictures.end() ? "" : found->second;
}

} // namespace velmo::music
