// The bytes as a picture's user data, and as the byte pairs of both standards up to the drawn pixels.

#include "canvas.h"
#include "engine.h"

#include <captions/userdata.h>

#include <QGuiApplication>

using namespace velmo::captions;

namespace {

NEXUS_SurfaceHandle makeSurface(const QSize &size)
{
    NEXUS_SurfaceCreateSettings settings;
    settings.width = unsigned(size.width());
    settings.height = unsigned(size.height());
    return NEXUS_Surface_Create(&settings);
}

// Made at the first call and kept for all later inputs. The application has to stand before the
// canvas, and the static variables are built in the order in which they are written.
Canvas &canvas()
{
    // Qt keeps references to the count and the arguments as long as the application lives, so they
    // are static, and writable because `argv` isn't const.
    static char name[] = "", option[] = "-platform", platform[] = "offscreen";
    static char *arguments[] = {name, option, platform, nullptr};
    static int count = 3;
    static const QGuiApplication application(count, arguments);
    static const QSize size(320, 180);
    static Canvas canvas(makeSurface(size), makeSurface(size), size, [](NEXUS_Surface *, NEXUS_Rect *) {});
    return canvas;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    const BUDP_UserData userData{data, size};
    BUDP_DCCparse_ccdata pairs[BUDP_DCC_MAX_ENTRIES];
    uint8_t count = 0;
    // The parser says in `consumed` how far to go on. If it ever said 0, the loop would stay at
    // the same offset.
    for (size_t offset = 0, consumed = 0; offset < size; offset += consumed)
        BUDP_DCCparse_isr(&userData, offset, &consumed, &count, pairs);

    constexpr size_t packetSize = 64;
    for (const B_Dcc_Type standard : {B_Dcc_Type_e608, B_Dcc_Type_e708}) {
        Engine engine([](const Windows &windows) { canvas().show(windows); });
        engine.init(1, standard);
        for (size_t packet = 0; packet < size; packet += packetSize) {
            std::vector<uint8_t> triplets;
            // A last odd byte has no partner and is left out.
            for (size_t at = packet; at + 1 < std::min(size, packet + packetSize); at += 2) {
                // For 708 a 3 marks the pair that starts a packet and a 2 those that continue it.
                // With 100 bytes, the pairs at 0 and 64 get a 3.
                const uint8_t type = standard == B_Dcc_Type_e608 ? 0 : at == packet ? 3 : 2;
                triplets.insert(triplets.end(), {type, data[at], data[at + 1]});
            }
            engine.process(triplets.data(), unsigned(triplets.size() / 3));
        }
    }
    return 0;
}
