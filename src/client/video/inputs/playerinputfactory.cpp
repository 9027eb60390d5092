/*
 * Picks an input in two steps: inputKind() derives a kind from the item's content type, path
 * suffix, URL scheme and flags, and createPlayerInput() turns that kind into a new object. File,
 * Network and Hls are built here; any other kind needs a maker stored by registerInput().
 */
#include "playerinputfactory.h"

#include "network/playerinputhls.h"
#include "network/playerinputipnexus.h"
#include "playerinputfilenexus.h"
#include "video/mediaitem.h"

#include <basekit/logger.h>

#include <QFileInfo>

namespace velmo {

namespace {

using Kind = PlayerInput::Kind;

// Being local to the function, the table is built on first use, so a registration during static
// initialisation finds it ready.
QMap<Kind, PlayerInputFactory::Maker> &makersOfOtherRooms()
{
    static QMap<Kind, PlayerInputFactory::Maker> makers;
    return makers;
}

QString suffixOf(const QUrl &url)
{
    // Only the path counts, so a query doesn't hide the suffix: "/a/b.m3u8?x=1" gives "m3u8".
    return QFileInfo(url.path()).suffix();
}

} // namespace

// The first match wins: an "http" address ending in ".m3u8" becomes Hls, not Network.
Kind PlayerInputFactory::inputKind(const MediaItem &item)
{
    const QString scheme = item.url().scheme();
    const QString type = item.contentType();

    if (type.startsWith("image/"))
        return Kind::None;
    if (suffixOf(item.url()) == "m3u8" || type == "application/vnd.apple.mpegurl" ||
        type == "application/x-mpegURL")
        return item.zuvadAR() ? Kind::Network : Kind::Hls;
    if (scheme == "livetv")
        return Kind::LiveTv;
    if (scheme.isEmpty() || scheme == "file")
        return Kind::File;
    // Must precede the web schemes, or an adapter's "http" stream would become Network.
    if (item.isEdta())
        return Kind::TuningAdapter;
    if (scheme == "http" || scheme == "https" || scheme == "rtsp")
        return Kind::Network;
    return Kind::None;
}

std::unique_ptr<PlayerInput> PlayerInputFactory::createPlayerInput(const MediaItem &item)
{
    const QUrl url = item.url();
    logInfo() << "scheme:" << url.scheme() << "host:" << url.host() << "port:" << url.port()
              << "path:" << url.path() << "suffix:" << suffixOf(url) << "mime:" << item.contentType()
              << "is edta:" << item.isEdta();

    const Kind kind = inputKind(item);
    switch (kind) {
    case Kind::File:
        return std::make_unique<PlayerInputFileNexus>();
    case Kind::Network:
        return std::make_unique<PlayerInputIPNexus>();
    case Kind::Hls:
        return std::make_unique<PlayerInputhls>();
    default:
        const Maker maker = makersOfOtherRooms().value(kind);
        // For an unregistered kind value() returns an empty function, which leads to null.
        return maker ? maker() : nullptr;
    }
}

void PlayerInputFactory::registerInput(Kind kind, Maker maker)
{
    makersOfOtherRooms()[kind] = std::move(maker);
}

} // namespace velmo
