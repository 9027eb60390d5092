/// Any bytes as an HLS playlist, and all that is done with one short of fetching.

#include <streamcatch/address.h>
#include <streamcatch/decryptor.h>
#include <streamcatch/variantchoice.h>

#include <cstdlib>

using namespace velmo;
using namespace velmo::hls;

namespace {

// Aborts so that the fuzzer records the input. Unlike `assert`, it also works in builds with
// NDEBUG.
void require(bool holds)
{
    if (!holds)
        abort();
}

void follow(const std::string &uri)
{
    const std::string url = resolve(uri, "https://host/folder/list.m3u8?token=1");
    require(url.empty() || url.rfind("http", 0) == 0);
    // A blank or a line break would cut the URL short in a request, and the query, which may carry
    // a token, must not get into the log.
    require(url.find_first_of("\r\n ") == url.npos && loggable(url).find('?') == url.npos);
    Options::of(uri);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    const Playlist list = Playlist::parse({reinterpret_cast<const char *>(data), size});
    // `!=` is an exclusive or here: a list without failure has either variants or segments, never
    // both or neither.
    require((list.failure == StreamFailure::None) == (list.variants.empty() != list.segments.empty()));

    VariantChoice choice(list.variants, std::nullopt);
    // Each round drops the variant just used, so the loop ends when `best` has none left.
    for (const Variant *variant; (variant = choice.best()); choice.drop(variant)) {
        follow(variant->uri);
        choice.noteTransfer(size, 0.01);
    }
    for (const Segment &segment : list.segments) {
        // Finding the very same object means that no two segments share a number. By time a later
        // one may be found, as when several start together.
        require(list.find(segment.sequence) == &segment &&
                list.segmentAt(segment.start).sequence >= segment.sequence);
        follow(segment.uri);
        if (segment.key)
            inlineData(segment.key->uri);
    }
    require(list.timeOfDate(1.7e9).value_or(0) >= 0);
    return 0;
}
