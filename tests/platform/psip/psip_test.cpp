/*
 * Builds ATSC tables bit by bit and checks what the PSIP library makes of them. The small
 * functions nest: segments form a string, strings go into events and texts, and these into section
 * bodies. A test files the sections under their PIDs with send(), then queries through ask() or
 * programs(); the library meanwhile fetches the bytes through collect(). Because the tables are
 * handed out during the query, a test has to send them beforehand.
 */
#include "tables/writer.h"

#include <psip/huffman.h>
#include <psip/psip.h>

#include <support/testing.h>

#include <future>

namespace velmo::test {
namespace {

using namespace testing;
using air::Bytes;
using air::Writer;

constexpr unsigned basePid = 0x1FFB;
constexpr uint32_t noon = 1400000000;
constexpr uint32_t hour = 3600;

Bytes bytesOf(const std::string &text)
{
    return {text.begin(), text.end()};
}

// The length is counted in 8 bits, so a segment holds at most 255 bytes.
Bytes segment(uint8_t compression, uint8_t mode, const Bytes &bytes)
{
    return Writer().put(8, compression).put(8, mode).counted(8, bytes);
}

// One string, in English, made of any number of segments. The 1 in front is the number of strings.
Bytes string(const std::vector<Bytes> &segments)
{
    Writer structure;
    structure.put(8, 1).language("eng").put(8, segments.size());
    for (const Bytes &each : segments)
        structure.put(each);
    return structure;
}

// Uncompressed in mode 0, where a byte is the character with that code, so the text has to be
// Latin-1.
Bytes plain(const std::string &text)
{
    return string({segment(0, 0, bytesOf(text))});
}

Bytes event(unsigned id, uint32_t start, const Bytes &title, bool hasText = false,
            const Bytes &descriptors = {})
{
    Writer entry;
    // The flag fills the four bits before the duration and says that an ETT has a text for this
    // event. The duration is always an hour.
    entry.put(16, id).put(32, start).put(4, hasText).put(20, hour).counted(8, title);
    return entry.counted(16, descriptors);
}

Bytes eit(const std::vector<Bytes> &events)
{
    Writer body;
    body.put(8, 0).put(8, events.size());
    for (const Bytes &each : events)
        body.put(each);
    return body;
}

Bytes ett(uint16_t source, unsigned event, const Bytes &text)
{
    // The last four fields but the text form the 32-bit key of the text: the source, then the
    // event shifted by two, then 2 for an event's text. Source 1 and event 3 give 0x0001000E.
    return Writer().put(8, 0).put(16, source).put(14, event).put(2, 2).put(text);
}

/// A station with EIT-k on PID 0x100 + k and its ETT on 0x200 + k, of which the library gets all at each
/// read.
class Psip : public Test {
protected:
    Psip()
    {
        const B_PSIP_Settings settings;
        call.handle = B_PSIP_Open(&settings, collect, this);
        call.timeout = 60000;
        B_PSIP_Start(call.handle);

        // The system time table: the station's clock stands at noon, with 18 leap seconds between
        // GPS time and UTC.
        send(basePid, {0xCD, 0, 0}, {Writer().put(8, 0).put(32, noon).put(8, 18).put(16, 0)});
        Writer mgt;
        mgt.put(8, 0).put(16, 128);
        // Announces 64 EITs and 64 ETTs, hence 128, with the table type equal to the PID. They are
        // listed backwards, so the order in which a test sees them opened is not that of the list.
        // The 56 zero bits are version, size and an empty descriptor list.
        for (int k = 63; k >= 0; --k)
            for (const int first : {0x200, 0x100})
                mgt.put(16, first + k).put(16, first + k).put(56, 0);
        send(basePid, {0xC7, 0, 0}, {mgt.put(16, 0)});
    }

    ~Psip() override { B_PSIP_Close(call.handle); }

    void send(unsigned pid, air::TableName name, const std::vector<Bytes> &bodies)
    {
        // Each section goes in front of the earlier ones, so the library reads them in the reverse
        // of the order in which they were sent.
        for (const Bytes &section : air::toSections(name, bodies))
            sections[pid].insert(sections[pid].begin(), section.begin(), section.end());
    }

    // Turns a query with a callback into one that waits. A query refused at once gets no wait, and
    // its error is returned. Otherwise the result is the error given to dataReady, so a query that
    // never called back would hang the test here.
    B_Error ask(const std::function<B_Error()> &query)
    {
        std::promise<B_Error> answer;
        std::future<B_Error> answered = answer.get_future();
        call.dataReady = [](B_Error error, void *promise) {
            // The promise is moved out first, because ask() may return as soon as the value is
            // set, and the one on its stack would be gone while set_value() is still at work.
            std::promise(std::move(*static_cast<std::promise<B_Error> *>(promise))).set_value(error);
        };
        call.dataReadyContext = &answer;
        const B_Error refusal = query();
        return refusal ? refusal : answered.get();
    }

    /// Of source 1.
    std::vector<B_PSIP_Program> programs(uint32_t from, uint32_t to, uint16_t count = 16)
    {
        B_PSIP_Channel channel;
        channel.sourceId = 1;
        std::vector<B_PSIP_Program> found(count);
        answer = ask([&] { return B_PSIP_GetProgram(&call, &channel, found.data(), &count, from, to); });
        // The count goes in as the room there is and comes back as the number of programmes found.
        found.resize(count);
        return found;
    }

    // By PID, the whole bytes that every read of that PID returns.
    std::map<unsigned, Bytes> sections;
    // The PIDs in the order of opening, with repeats, so a test can tell that a table was not
    // fetched twice.
    std::vector<unsigned> opened;
    B_PSIP_ApiSettings call;
    /// To the latest programs().
    B_Error answer = B_ERROR_SUCCESS;

private:
    // Plays the tuner. Opening a PID reports data at once, and each read hands out all its
    // sections again. A PID on which nothing was sent reads as length 0, so its table never comes.
    // Other requests succeed and do nothing.
    static B_Error collect(B_PSIP_CollectionRequest *request, void *context)
    {
        auto &self = *static_cast<Psip *>(context);
        if (request->type == B_PSIP_eOpen) {
            self.opened.push_back(request->pid);
            request->dataCallback(request->dataContext);
        } else if (request->type == B_PSIP_eRead) {
            const Bytes &bytes = self.sections[request->pid];
            request->length = std::copy(bytes.begin(), bytes.end(), request->buffer) - request->buffer;
        }
        return B_ERROR_SUCCESS;
    }
};

// Without a description given, the programme's has to be empty; it is not ignored.
auto isProgram(const char *title, const char *description = "")
{
    return AllOf(Field(&B_PSIP_Program::title, StrEq(title)),
                 Field(&B_PSIP_Program::description, StrEq(description)));
}

TEST_F(Psip, GivesEachProgrammeOfTheWindowOnceInOrderWithItsOwnText)
{
    // Sent in both EIT-0 and EIT-1, as a programme across their border is, but it must be listed
    // once.
    const Bytes straddling = event(3, noon + 2 * hour, plain("Third"), true);
    send(0x100, {0xCB, 1, 0},
         {eit({straddling, event(1, noon, plain("First"), true)}), eit({event(2, noon + hour, {})})});
    // The same event number on source 2, which must not mix with that of source 1.
    send(0x100, {0xCB, 2, 0}, {eit({event(1, noon, plain("Another channel's"), true)})});
    send(0x101, {0xCB, 1, 0}, {eit({straddling, event(4, noon + 3 * hour, plain("Too late"))})});
    // Some stations give all their ETTs one extension.
    send(0x200, {0xCC, 0, 0}, {ett(2, 1, plain("Not this"))});
    send(0x200, {0xCC, 0, 0}, {ett(1, 1, plain("About the first"))});
    send(0x201, {0xCC, 0, 0}, {ett(1, 3, plain("Beside the later table"))});

    // The end of the window is exclusive: the event at noon + 3 hours is left out. The third
    // programme's text is found although it came with the later table.
    EXPECT_THAT(programs(0, noon + 3 * hour),
                ElementsAre(isProgram("First", "About the first"), isProgram(""),
                            isProgram("Third", "Beside the later table")));
    EXPECT_THAT(programs(noon + 2 * hour, noon + 3 * hour, 1),
                ElementsAre(isProgram("Third", "Beside the later table")));
    EXPECT_EQ(answer, B_ERROR_SUCCESS);
    EXPECT_THAT(opened, ElementsAre(basePid, 0x100, 0x101, 0x200, 0x201)) << "of 64 tables, and only once";
    // Four programmes start in this window, but there is room for three.
    EXPECT_EQ(programs(0, noon + 4 * hour, 3).size(), 3);
    EXPECT_EQ(answer, B_ERROR_TIMEOUT) << "the next table has no room";
}

TEST_F(Psip, SaysWhetherTheTablesForThatTimeHaveComeWhole)
{
    send(0x100, {0xCB, 1, 0}, {eit({event(1, noon + 48 * hour, plain("Now"), true)})});
    // As send() puts later sections in front, the byte cut off below belongs to the first, empty
    // one. The section with the event stays whole, but its table is never complete.
    send(0x101, {0xCB, 1, 0}, {eit({}), eit({event(2, noon + 2 * hour, plain("Half"))})});
    sections[0x101].pop_back();
    send(0x102, {0xCB, 1, 0}, {eit({})});

    // An EIT covers three hours of UTC, and noon lies 6782 seconds into such a span. EIT-0
    // therefore ends 4018 seconds after noon, EIT-1 three hours later, and so on. So the window
    // from 2 to 3 hours falls to the cut EIT-1, that from 5 to 6 to the empty EIT-2, and that from
    // 8 to 9 to EIT-3, which is never sent.
    const struct {
        const char *name;
        uint32_t from, to;
        unsigned tables;
        B_Error answer;
        std::vector<std::string> titles;
    } cases[] = {
        {"whatever the station's clock says", 0, UINT32_MAX, 1, B_ERROR_SUCCESS, {"Now"}},
        {"a part", noon + 2 * hour, noon + 3 * hour, 9, B_ERROR_TIMEOUT, {"Half"}},
        {"an empty one", noon + 5 * hour, noon + 6 * hour, 9, B_ERROR_SUCCESS, {}},
        {"none", noon + 8 * hour, noon + 9 * hour, 9, B_ERROR_TIMEOUT, {}},
    };
    call.descriptions = false;
    call.timeout = 2000;
    for (const auto &[name, from, to, tables, answer, titles] : cases) {
        call.guideTables = tables;
        B_PSIP_Channel channel;
        channel.sourceId = 1;
        B_PSIP_Program found[4];
        uint16_t count = 4;
        // Structured bindings can't be captured by reference before C++20, hence the copies of
        // both times.
        const auto query = [&, from = from, to = to] {
            return B_PSIP_GetProgram(&call, &channel, found, &count, from, to);
        };
        EXPECT_EQ(ask(query), answer) << name;
        // Makes count copies of the first title, which is enough as no case expects more than one.
        EXPECT_EQ(std::vector<std::string>(count, found[0].title), titles) << name;
    }
    // Without descriptions, no ETT may be opened.
    EXPECT_THAT(opened, Not(Contains(0x200)));
}

TEST_F(Psip, TextsBecomeLatin1OrUtf8WhereThatDoesNotSuffice)
{
    // Segments are joined and the outer spaces cut. Mode 4 puts 0x04 above each byte, so 0x16 is
    // U+0416, and mode 0x3F is UTF-16, with surrogate pairs. If every character fits Latin-1 the
    // result is Latin-1, otherwise all of it is UTF-8, including a character that came as one
    // byte. Segments of unknown compression or mode are skipped, and a language without segments
    // gives way to the next.
    const struct {
        Bytes structure;
        const char *text;
    } cases[] = {
        {string({segment(0, 0, bytesOf(" Programaci\xF3n ")), segment(0, 0, bytesOf("pagada  "))}),
         "Programaci\xF3n pagada"},
        {string({segment(1, 0xFF, {0x8E, 0x2B, 0x73, 0x6F, 0x16, 0xF2, 0x80})}), "El Ni\xF1o"},
        {string({segment(0, 0x3F, Writer().utf16("Día ñ", 8))}), "D\xED\x61 \xF1"},
        {string({segment(0, 0x3F, Writer().utf16("뉴스 ", 3)), segment(0, 0x3F, {0xD8, 0x3C, 0xDF, 0xAC}),
                 segment(0, 0, bytesOf("\xF1"))}),
         "뉴스 🎬ñ"},
        {string({segment(0, 4, {0x16, 0x30, 0x40})}), "Жар"},
        {plain(std::string("A\0\n\x1B\x9B<b>", 8)), "A   <b>"},
        {string({segment(7, 0, {1, 2}), segment(0, 0x40, {3}), segment(0, 0, {'X'})}), "X"},
        {Writer().put(8, 2).language("eng").put(8, 0).language("spa").put(8, 1).put(segment(0, 0, {'Y'})),
         "Y"},
    };
    std::vector<Bytes> events;
    for (const auto &each : cases)
        events.push_back(event(events.size(), noon + events.size(), each.structure, events.size() < 2));
    send(0x100, {0xCB, 1, 0}, {eit(events)});
    std::string korean;
    // The character takes three bytes in UTF-8, so this stops at 2001, well above the 1024 that a
    // description keeps.
    while (korean.size() < 2000)
        korean += "뉴";
    send(0x200, {0xCC, 0, 0}, {ett(1, 0, air::multipleString(std::string(10000, 'x'), "eng", 4000))});
    send(0x200, {0xCC, 1, 0}, {ett(1, 1, air::multipleString("x" + korean, "kor", 4000))});
    send(0x101, {0xCB, 1, 0}, {eit({})});

    const auto found = programs(0, noon + hour);
    ASSERT_EQ(found.size(), std::size(cases));
    for (size_t i = 0; i < found.size(); ++i)
        EXPECT_STREQ(found[i].title, cases[i].text);
    EXPECT_EQ(found[0].description, std::string(1024, 'x'));
    // The x in front takes one byte and leaves 1023, which is exactly 341 characters of three
    // bytes.
    EXPECT_EQ(found[1].description, "x" + korean.substr(0, 1023)) << "cut between two characters";
}

TEST_F(Psip, TheRatingIsTheStrictestOfEachScaleWithTheLettersOfTheWords)
{
    using Numbers = std::vector<std::pair<uint8_t, uint8_t>>;
    struct Advice {
        Numbers numbers;
        const char *words;
    };
    // Each number pair is a dimension and its value. In the last case dimension 0 has 4 and then
    // 3, and dimension 7 has 3 and then 5; the higher ones win, which gives TV-14 and R. Letters
    // come from dimensions of their own, as in TV-14-L from 2, or from the words.
    const struct {
        std::vector<Advice> advices;
        const char *rating;
    } cases[] = {
        {{{{{0, 4}}, "TV-14-L"}}, "TV-14-L"},
        {{{{{0, 4}}, "TV-14 (DLV)"}}, "TV-14-DLV"},
        {{{{{0, 5}}, "TV-MA LSV"}}, "TV-MA-LSV"},
        {{{{{5, 2}}, "TV-Y7 FV"}}, "TV-Y7-FV"},
        {{{{{7, 5}}, "Rated R"}}, "R"},
        {{{{{7, 4}}, "PG-13 V"}}, "PG-13-V"},
        {{{{{7, 8}}, ""}}, "NR"},
        {{{{{7, 5}, {2, 1}, {0, 4}}, ""}}, "TV-14-L, R"},
        {{{{}, "Todos"}}, "Todos"},
        {{{{{0, 2}}, "TV-G"}, {{{0, 3}, {3, 1}}, "TV-PG S"}}, "TV-PG-S"},
        {{{{{0, 4}, {5, 2}}, ""}, {{{7, 3}}, ""}, {{{7, 5}, {0, 3}}, ""}}, "TV-14, R"},
    };
    const auto region = [](uint8_t number, const Advice &advice) -> Bytes {
        Writer region;
        region.put(8, number).put(8, advice.numbers.size());
        // The value has the lower four bits; the upper four are reserved and set.
        for (const auto &[dimension, value] : advice.numbers)
            region.put(8, dimension).put(8, 0xF0 | value);
        return region.counted(8, plain(advice.words));
    };
    std::vector<Bytes> events;
    for (const auto &each : cases) {
        Writer descriptors;
        // A descriptor of another kind in front, which has to be stepped over.
        descriptors.descriptor(0x81, {1, 2});
        // Region 2 stands beside region 1 in each descriptor, and its PG must not show in a
        // rating.
        for (const Advice &advice : each.advices)
            descriptors.descriptor(
                0x87, Writer().put(8, 2).put(region(1, advice)).put(region(2, {{{0, 4}}, "PG"})));
        events.push_back(event(events.size(), noon + events.size(), {}, false, descriptors));
    }
    send(0x100, {0xCB, 1, 0}, {eit(events)});
    const auto found = programs(0, noon + hour);
    ASSERT_EQ(found.size(), std::size(cases));
    for (size_t i = 0; i < found.size(); ++i)
        EXPECT_STREQ(found[i].rating, cases[i].rating);
}

TEST_F(Psip, ASectionWithAWrongLengthGivesNothingWhereverItIsCut)
{
    const Bytes whole =
        eit({event(1, noon - 3, plain("One")), event(2, noon - 2, plain("Two"), false, {0x87, 1, 0})});
    // One good section, one whose title claims 200 bytes but has one, and one whose descriptor
    // claims 9 but has one.
    std::vector<Bytes> bodies = {eit({event(3, noon - 1, plain("Sound"))}),
                                 eit({event(4, noon - 4, {1, 'e', 'n', 'g', 1, 0, 0, 200, 'x'})}),
                                 eit({event(5, noon - 5, plain("Five"), false, {0x87, 9, 0})})};
    // Every beginning of the body but the whole. Many contain the first event complete, yet it
    // must not be listed, since a section counts as a whole or not at all. All the events start
    // before noon, so the window would not hide them.
    for (auto end = whole.begin(); end != whole.end(); ++end)
        bodies.emplace_back(whole.begin(), end);
    send(0x100, {0xCB, 1, 0}, bodies);
    EXPECT_THAT(programs(0, noon), ElementsAre(isProgram("Sound")));
}

TEST_F(Psip, ListsTheChannelsThatBelongInAGuideAsFarAsThereIsRoom)
{
    const auto vct = [](std::vector<std::pair<unsigned, uint16_t>> minorsAndFlags) -> Bytes {
        Writer body;
        body.put(8, 0).put(8, minorsAndFlags.size());
        for (const auto &[minor, flags] : minorsAndFlags) {
            body.utf16("Quest  ", 7)
                .put(14, 107)
                .put(10, minor)
                .put(56, 0)
                .put(16, 3)
                .put(16, flags)
                .put(16, minor);
            body.counted(16, Writer().descriptor(0xA0, plain("Long")));
        }
        return body.put(16, 0);
    };
    // The flags hold the service type in the low bits, 0x1000 for hidden and 0x0200 for hidden in
    // the guide. Channel 2 has both and channel 3 is a data service, so they drop out. Channel 4
    // is hidden but allowed in the guide. Channel 5 belongs too, but there is room for two.
    send(basePid, {0xC9, 1, 0},
         {vct({{1, 0x0002}, {2, 0x1202}, {3, 0x0004}}), vct({{4, 0x1002}, {5, 0x0002}})});
    B_PSIP_Channel channels[2];
    uint16_t count = 2;
    EXPECT_EQ(ask([&] { return B_PSIP_GetChannelList(&call, channels, &count, false); }), B_ERROR_SUCCESS);
    ASSERT_EQ(count, 2);
    EXPECT_EQ(std::tuple(channels[0].major, channels[0].minor, channels[1].sourceId), std::tuple(107, 1, 4));
    EXPECT_EQ(channels[1].shortName, std::u16string(u"Quest  "));
    EXPECT_STREQ(channels[1].extendedName, "Long");
}

TEST_F(Psip, AQueryThatFailsOrIsCancelledStillEndsAndLeavesNothing)
{
    B_PSIP_Channel channels[16];
    uint16_t count = 16;
    const auto query = [&] { return B_PSIP_GetChannelList(&call, channels, &count, true); };
    // Cancels before ask() starts to wait; the future keeps the answer if it is already there.
    const auto cancelled = [&] {
        const B_Error refusal = query();
        B_PSIP_Cancel(&call);
        return refusal;
    };
    EXPECT_EQ(ask(cancelled), B_ERROR_CANCELLED);
    // Checks that nothing was found and gives the next query its room back.
    EXPECT_EQ(std::exchange(count, 16), 0);
    call.timeout = 10;
    EXPECT_EQ(ask(query), B_ERROR_TIMEOUT);
    EXPECT_EQ(count, 0);
    // With the handle closed, the query is refused at once instead of being answered by the
    // callback.
    B_PSIP_Close(call.handle);
    EXPECT_EQ(ask(query), B_ERROR_INVALID_PARAMETER);
}

} // namespace
} // namespace velmo::test
