/*
 * Adds the console commands that play the television and read the screen, plus a callback that
 * reports the output side as JSON. Commands turn words into values through the name tables and
 * write them within a registers update. The report goes the other way: it copies the registers,
 * takes a screen report, and hands both to the describe functions, which look names up in the same
 * tables. The callbacks keep references to the registers and the screen, so both must stay alive
 * as long as the console can run them.
 */
#include "board/outputcommands.h"

#include "board/console.h"
#include "graphics/screen.h"

#include <json/value.h>

#include <sstream>

namespace velmo::nexus {

namespace {

template <class Value>
using Names = std::map<Value, std::string>;

// Read in both directions: parseList finds the key for a word, and toJson and the "mode" state
// find the word for a key with at(), which throws on a missing key. A format that can reach the
// registers therefore needs an entry here.
const Names<NEXUS_VideoFormat> formatNames = {{NEXUS_VideoFormat_e480p, "480p"},
                                              {NEXUS_VideoFormat_e720p, "720p"},
                                              {NEXUS_VideoFormat_e1080i, "1080i"},
                                              {NEXUS_VideoFormat_e1080p, "1080p"}};
const Names<NEXUS_Hdmi3DStructure> structureNames = {{NEXUS_Hdmi3DStructure_eFramePacking, "packed"},
                                                     {NEXUS_Hdmi3DStructure_eSideBySideFull, "full"},
                                                     {NEXUS_Hdmi3DStructure_eTopAndBottom, "ou"},
                                                     {NEXUS_Hdmi3DStructure_eSideBySideHalf, "lr"}};
const Names<unsigned> codecNames = {{7, "ac3"}, {8, "ac3plus"}, {9, "dts"}, {13, "dtshd"}, {33, "truehd"}};
// Indexed by the numeric value of the orientation, so the order must follow
// NEXUS_VideoOrientation.
constexpr const char *orientationNames[] = {"2d", "lr", "ou"};

/// Reads "a,b" or "none"; leaves the values alone when it holds an unknown name.
template <class Value>
bool parseList(const std::string &list, const Names<Value> &names, std::set<Value> &values)
{
    // Collected apart from the caller's set, so that "720p,foo" fails at the second word without
    // having stored the first.
    std::set<Value> parsed;
    // "none" becomes an empty stream, which yields no word and so an empty set. A trailing comma
    // adds no word either, but the empty word in "720p,,1080p" matches no name and fails the whole
    // list.
    std::istringstream stream(list == "none" ? "" : list);
    for (std::string word; std::getline(stream, word, ',');) {
        const auto entry =
            std::find_if(names.begin(), names.end(), [&](const auto &each) { return each.second == word; });
        if (entry == names.end())
            return false;
        parsed.insert(entry->first);
    }
    values = parsed;
    return true;
}

// Two words replace one of the sink's lists, one word sets its condition. False means that nothing
// in the sink was changed.
bool changeSink(HdmiSink &sink, const Console::Words &words)
{
    if (words.size() == 2)
        return (words[0] == "modes" && parseList(words[1], formatNames, sink.formats)) ||
               (words[0] == "3d" && parseList(words[1], structureNames, sink.structures)) ||
               (words[0] == "audio" && parseList(words[1], codecNames, sink.audioCodecs));

    const std::set<std::string> conditions = {"on", "off", "standby", "dvi", "unreadable"};
    if (words.size() != 1 || !conditions.count(words[0]))
        return false;
    // A condition replaces the previous one as a whole, since all four flags are written. After
    // "dvi", "standby" leaves connected true and powered, dvi and unreadable false. The lists stay
    // as they are.
    sink.connected = words[0] != "off";
    sink.powered = sink.connected && words[0] != "standby";
    sink.dvi = words[0] == "dvi";
    sink.unreadable = words[0] == "unreadable";
    return true;
}

template <class Value>
Json::Value toJson(const std::set<Value> &values, const Names<Value> &names)
{
    // Created as an array, so that an empty set is shown as [] and not as null. The entries come
    // in key order, not in the order in which they were typed.
    Json::Value list(Json::arrayValue);
    for (const Value &value : values)
        list.append(names.at(value));
    return list;
}

Json::Value numbers(std::initializer_list<int> values)
{
    Json::Value list(Json::arrayValue);
    for (const int value : values)
        list.append(value);
    return list;
}

// Serves both Rect and NEXUS_Rect, as it needs no more than the four members.
template <class Rectangle>
Json::Value toJson(const Rectangle &rect)
{
    return numbers({rect.x, rect.y, rect.width, rect.height});
}

// Being no template, this overload is preferred for blend equations, which have none of the
// members that the rectangle version reads.
Json::Value toJson(const NEXUS_BlendEquation &blend)
{
    return numbers({blend.a, blend.b, blend.c, blend.d});
}

Json::Value describeHdmi(const Registers &registers)
{
    const HdmiSink &sink = registers.hdmi.sink;
    Json::Value hdmi;
    hdmi["connected"] = sink.connected;
    hdmi["powered"] = sink.powered;
    hdmi["dvi"] = sink.dvi;
    hdmi["modes"] = toJson(sink.formats, formatNames);
    hdmi["3d"] = toJson(sink.structures, structureNames);
    hdmi["audio"] = toJson(sink.audioCodecs, codecNames);
    // Belongs to the display's registers, not to the sink: a connected television still gets no
    // picture while this is false.
    hdmi["attached"] = registers.display.hdmiAttached;
    hdmi["avMute"] = registers.hdmi.avMute;
    // The info frame is shown as plain enum numbers, not through the name tables, so a value
    // without a name can't throw here.
    hdmi["infoFrame"]["videoFormat"] = int(registers.hdmi.infoFrame.hdmiVideoFormat);
    hdmi["infoFrame"]["structure"] = int(registers.hdmi.infoFrame.structure3D);
    return hdmi;
}

Json::Value describeWindow(const Registers &registers, const Screen::Report &report)
{
    // Not the stored settings: a window that was never placed is reported with the whole display
    // as its position, such as 0, 0, 1280, 720 at 720p.
    const NEXUS_VideoWindowSettings settings = registers.windowSettings();
    Json::Value window;
    // A closed window counts as invisible, whatever its settings say.
    window["visible"] = registers.window.open && settings.visible;
    window["position"] = toJson(settings.position);
    window["clipRect"] = toJson(settings.clipRect);
    window["clipBase"] = toJson(settings.clipBase);
    window["stretch"] = settings.contentMode == NEXUS_VideoWindowContentMode_eFull;
    window["deinterlace"] = registers.window.mad.deinterlace;
    window["picture"] = toJson(report.video);
    window["droppedPictures"] = Json::UInt64(report.droppedPictures);
    return window;
}

Json::Value describeCompositor(const Registers &registers, const Screen::Report &report)
{
    const auto &framebuffer = registers.compositor.settings.display[0].framebuffer;
    Json::Value compositor;
    compositor["enabled"] = registers.showsGraphics();
    compositor["framebuffer"] = numbers({int(framebuffer.width), int(framebuffer.height)});
    compositor["background"] = framebuffer.backgroundColor;
    compositor["compositions"] = Json::UInt64(report.compositions);
    return compositor;
}

Json::Value describePlanes(const Registers &registers, const Screen::Report &report)
{
    Json::Value planes(Json::arrayValue);
    for (const auto &[id, settings] : registers.compositor.clients) {
        // The list follows the compositor's clients. One for which the screen reports no surface
        // is still listed, with held false and a default rectangle's size.
        const bool held = report.surfaces.count(id);
        const Rect surface = held ? report.surfaces.at(id) : Rect();
        // Refers to the element inside the array, so the assignments below fill the list itself.
        Json::Value &plane = planes.append({});
        plane["id"] = id;
        plane["held"] = held;
        plane["surface"] = numbers({surface.width, surface.height});
        plane["visible"] = settings.visible;
        plane["zorder"] = settings.zorder;
        plane["position"] = toJson(settings.position);
        plane["colorBlend"] = toJson(settings.colorBlend);
        plane["alphaBlend"] = toJson(settings.alphaBlend);
    }
    return planes;
}

} // namespace

void addOutputCommands(Console &console, Observed<Registers> &registers, Screen &screen)
{
    console.addCommand("hdmi", [&registers](const Console::Words &words) {
        bool understood = false;
        registers.update([&](Registers &now) {
            understood = changeSink(now.hdmi.sink, words);
            // Adds one for each accepted command, also when it sets what was already set, and zero
            // for a refused one.
            now.hdmi.sink.hotplugCount += understood;
        });
        return understood ? TvAnswer()
                          : TvAnswer{false, "hdmi takes a condition, or modes, 3d or audio and a list"};
    });
    console.addCommand("display", [&registers](const Console::Words &words) {
        bool understood = words.size() == 2 && words[0] == "refuse";
        registers.update([&](Registers &now) {
            // The && keeps words[1] from being read unless there are two words. "refuse none"
            // empties the set. The current format stays, even if it is now refused, because
            // setFormat looks at the set when a format is next chosen.
            understood = understood && parseList(words[1], formatNames, now.display.refusedFormats);
        });
        return understood ? TvAnswer() : TvAnswer{false, "display takes refuse and a list of modes"};
    });
    console.addCommand("pixel", [&screen](const Console::Words &words) -> TvAnswer {
        // Gives nothing unless there are exactly two words, so the index can't run past the end.
        const auto place = [&](int index) {
            return words.size() == 2 ? parseNumber(words[index], INT16_MAX) : std::nullopt;
        };
        const auto colour = place(0) && place(1) ? screen.pixel(*place(0), *place(1)) : std::nullopt;
        // Tests whether there is a colour, not its value, so a black pixel of value 0 is a valid
        // answer.
        if (!colour)
            return {false, "pixel takes an x and a y inside the picture"};
        char text[16];
        // Padded with zeros to six digits: 0xff becomes #0000ff.
        std::snprintf(text, sizeof text, "#%06x", *colour);
        return {true, text};
    });
    console.addState([&registers, &screen](Json::Value &state) {
        // One copy serves the whole answer, so its parts can't come from different writes. The
        // screen's report is taken after it and may already be newer.
        const Registers now = registers.get();
        const Screen::Report report = screen.report();
        state["mode"] = formatNames.at(now.display.format);
        state["3d"] = orientationNames[now.orientation()];
        state["picture"] = now.pictureArrives();
        state["hdmi"] = describeHdmi(now);
        state["window"] = describeWindow(now, report);
        state["compositor"] = describeCompositor(now, report);
        state["planes"] = describePlanes(now, report);
    });
}

} // namespace velmo::nexus
