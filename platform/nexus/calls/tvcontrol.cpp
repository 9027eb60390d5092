/*
 * Sends single requests to the board's services, each over a connection of its own, and turns the
 * replies into plain values that need no connection afterwards.
 */
#include <nexus/tvcontrol.h>

#include "core/sharedmemory.h"
#include "link/connection.h"
#include "link/protocol.h"

#include <algorithm>

namespace velmo::nexus {

namespace {

std::optional<Message> ask(const char *service, const Message &request)
{
    const auto connection = Connection::open(service, 0);
    return connection ? connection->call(request) : std::nullopt;
}

} // namespace

TvAnswer tvCommand(const std::string &line)
{
    const auto reply = ask(console::service, {console::Command, line});
    if (!reply)
        return {false, "the board does not answer; is server running?"};
    // Any tag but Success counts as failure, and the reply's text is passed on either way.
    return {reply->tag() == console::Success, reply->bytes()};
}

TvPicture tvScreenshot()
{
    const auto reply = ask(screenshots::service, screenshots::Take());
    const auto size = reply ? reply->as<screenshots::Picture>() : std::nullopt;
    if (!size)
        return {};
    const size_t count = size_t(size->width) * size->height;
    const auto memory = SharedMemory::map(reply->descriptor(), count * sizeof(uint32_t));
    if (!memory)
        return {};

    TvPicture picture{size->width, size->height, std::vector<uint32_t>(count)};
    const auto *pixels = static_cast<const uint32_t *>(memory->data());
    // The pixels are copied out of the shared memory and made opaque on the way: 0x00123456
    // becomes 0xFF123456.
    std::transform(pixels, pixels + count, picture.pixels.begin(),
                   [](uint32_t pixel) { return pixel | 0xFF000000; });
    return picture;
}

} // namespace velmo::nexus
