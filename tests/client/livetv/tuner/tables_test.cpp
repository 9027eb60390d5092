/*
 * Pushes hand-made MPEG and ATSC tables through a TableDecoder and checks what the tuner service
 * has learnt from them. The helpers write sections as hexadecimal text, packets() cuts them into
 * transport packets, and feed() pushes these into a new decoder. The service carries what was
 * learnt from one feed() to the next, which is why many tests send the PAT first. NotingService
 * also notes the PIDs of the tables read and the filters added, so a test can tell a refused table
 * from one that merely changed nothing.
 */
#include "livetv/tuner/tables/sectioncheck.h"
#include "livetv/tuner/tables/tabledecoder.h"

#include <sections.h>
#include <support/testing.h>

using namespace velmo;
using namespace velmo::test;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Each entry is a programme number and a PID whose upper three bits are reserved and set: e030 is
// PID 0x30. Programme 0 is the network's entry.
const QByteArray pat = section(0x00, 1, "0000 e010  0001 e030  0002 e040");

QByteArray pmt(const QByteArray &streams, int program = 1)
{
    // e031 names PID 0x31 for the clock, and f000 says that no programme descriptors follow.
    return section(0x02, program, "e031 f000" + streams);
}

QByteArray vct(const QList<QByteArray> &channels, int number = 0, int lastNumber = 0)
{
    // The channel count is a single byte, so a section can announce 255 channels at most. The fc00
    // after the channels is an empty list of closing descriptors.
    const QByteArray count = QByteArray(1, char(channels.size())).toHex();
    return section(0xC8, 1, "00" + count + channels.join() + "fc00", number, lastNumber);
}

QByteArray longVct()
{
    // A channel takes at least 32 bytes, so twenty need more than 640, and thus at least four
    // packets with their 184 bytes of payload. The tests of damaged packets depend on this length.
    QList<QByteArray> channels;
    for (int i = 1; i <= 20; ++i)
        channels << vctChannel("MANY", 7, i, i, i);
    return vct(channels);
}

void feed(TVTunerService &service, TableDecoder::Table table, const QList<QByteArray> &packets)
{
    // The decoder lives only for this call. Half a section at the end of the packets is therefore
    // lost, and only a repetition within the same call can make up for it.
    TableDecoder decoder(service, table, 1);
    for (const QByteArray &packet : packets)
        decoder.push(reinterpret_cast<const uint8_t *>(packet.constData()));
}

QList<uint> programs(const TVTunerService &service)
{
    QList<uint> numbers;
    for (const Service &each : service.transponder().services)
        numbers << each.programNumber;
    return numbers;
}

TEST(Tables, APatListsEachWantedProgrammeOnce)
{
    NotingService service;
    service.m_scanSettings.programs = {2};
    feed(service, TableDecoder::Pat, packets({pat}));
    EXPECT_THAT(programs(service), ElementsAre(2));
    EXPECT_EQ(service.getService(2)->pmtPid, 0x40u);
    EXPECT_EQ(service.getService(2)->frequency, 533'000'000u);
    EXPECT_EQ(service.transponder().patVersion, 1u);

    // An empty list of wanted programmes means all of them. The second reading appends 0 and 1
    // behind the 2 that is already there and does not enter 2 again.
    service.m_scanSettings.programs = {};
    feed(service, TableDecoder::Pat, packets({pat}));
    EXPECT_THAT(programs(service), ElementsAre(2, 0, 1));
    EXPECT_THAT(service.scannedPids, ElementsAre(0, 0));
}

TEST(Tables, APmtGivesAProgrammeItsStreams)
{
    // A stream is written as type, PID, length of its descriptors and the descriptors. In "81 e034
    // f006 0a04 656e6700" type 0x81 is on PID 0x34 with 6 bytes of descriptors, one language
    // descriptor holding "eng", so 34/81/eng is expected. A picture on PID 0 is passed over, and
    // so is one with a conditional access system other than 0.
    const struct {
        const char *name;
        QByteArray streams;
        /// Video PID and type, then each audio PID, type and language.
        QString expected;
    } cases[] = {
        {"sound in the order of its PIDs",
         "81 e035 f006 0a04 73706100  1b e031 f000  81 e034 f006 0a04 656e6700", "31/1b 34/81/eng 35/81/spa"},
        {"the first picture counts", "02 e000 f000  80 e032 f000  02 e031 f000", "32/80"},
        {"two language descriptors", "02 e031 f000  0f e034 f00c 0a04 656e6700 0a04 656e6700",
         "31/2 34/f/engeng"},
        {"two codes in one, a short one", "02 e031 f000  03 e034 f00a 0a08 656e0000 73706100",
         "31/2 34/3/en"},
        {"private data is no sound", "02 e031 f000  06 e034 f000", "31/2"},
        {"no picture", "81 e034 f000", "0/0"},
        {"a conditional access system", "02 e031 f006 0904 4749 e100", "0/0"},
        {"system 0 is none", "02 e031 f006 0904 0000 e100", "31/2"},
        {"empty descriptors", "02 e031 f002 0900  81 e034 f002 0a00", "31/2 34/81/"},
        {"scrambled packets", "02 e066 f000", "0/0"},
    };
    for (const auto &each : cases) {
        NotingService service;
        service.m_scanSettings.scrambledTest = true;
        service.scrambledPid = 0x66;
        feed(service, TableDecoder::Pat, packets({pat}));
        // The map of programme 2 arrives first and must not be taken for that of programme 1.
        feed(service, TableDecoder::Pmt, packets({pmt("02 e077 f000", 2), pmt(each.streams)}));

        const Service found = *service.getService(1);
        QString streams = QString::asprintf("%x/%x", found.videoPid, found.videoStreamType);
        for (const auto &[pid, audio] : found.audioChannels)
            streams += QString::asprintf(" %x/%x/", pid, audio.streamType) + audio.language;
        EXPECT_EQ(streams, each.expected) << each.name;
        // A map without a usable picture leaves the programme unscanned, although its PID is noted
        // below as read.
        EXPECT_EQ(service.transponder().scanned(1), found.videoPid != 0) << each.name;
        EXPECT_THAT(service.scannedPids, ElementsAre(0, 0x30)) << each.name;
    }
}

TEST(Tables, AMapIsAnnouncedAfterATuneAndWhenItsStreamsHaveChanged)
{
    NotingService service;
    int announced = 0;
    QObject::connect(&service, &TVTunerService::programScanned, [&] { ++announced; });
    feed(service, TableDecoder::Pat, packets({pat}));

    const QByteArray streams = "02 e031 f000 81 e034 f006 0a04 656e6700";
    // Each reading is compared with what the ones before it left behind, so their order matters.
    // After the repetition they change one thing at a time: the video PID, the video type, the
    // language, the audio PID and the number of sounds. A map without a picture is not announced.
    const std::pair<QByteArray, int> readings[] = {
        {streams, 1},
        {streams, 0},
        {"02 e051 f000 81 e034 f006 0a04 656e6700", 1},
        {"1b e051 f000 81 e034 f006 0a04 656e6700", 1},
        {"1b e051 f000 81 e034 f006 0a04 73706100", 1},
        {"1b e051 f000 81 e035 f006 0a04 73706100", 1},
        {"1b e051 f000", 1},
        {"81 e034 f000", 0},
    };
    for (const auto &[map, expected] : readings) {
        announced = 0;
        feed(service, TableDecoder::Pmt, packets({pmt(map)}));
        EXPECT_EQ(announced, expected) << map.constData();
    }

    // Returns to the frequency with the known streams, but with the maps marked as unread. The map
    // then has to be announced once more, although nothing in it has changed.
    std::vector<Service> remembered = service.transponder().services;
    for (Service &each : remembered)
        each.pmtScanned = false;
    service.resetTransponder(533'000'000, remembered);
    announced = 0;
    feed(service, TableDecoder::Pmt, packets({pmt("1b e051 f000")}));
    EXPECT_EQ(announced, 1);
}

TEST(Tables, AVctNamesAndNumbersTheProgrammes)
{
    NotingService service;
    feed(service, TableDecoder::Pat, packets({pat}));
    const QByteArray first =
        vct({vctChannel("WNBC   ", 99, 99, 1, 11), vctChannel(" Niño", 120, 1, 2, 12)}, 0, 1);
    const QByteArray second = vct({vctChannel("       ", 13, 10, 5, 15)}, 1, 1);
    // The sections come in reverse order with a system time table between them, and both must
    // still be read.
    feed(service, TableDecoder::Vct, packets({second, section(0xCD, 0, "00 12345678 12 6000"), first}));

    QStringList lines;
    for (const Service &each : service.transponder().services)
        lines << QString("%1|%2|%3").arg(each.virtualChannelId, each.name).arg(each.sourceId);
    // Programme 0 is not in the table and stays bare. The major number 120 gives no virtual
    // number, a leading blank is dropped while trailing ones stay, and a name of blanks only is
    // replaced by a default. Programme 5 is added although the PAT does not list it.
    EXPECT_THAT(lines, ElementsAre("||0", "99.99|WNBC   |11", "|Niño|12", "13.10|service-0|15"));
    // The two sections count as one table, so its PID is noted once.
    EXPECT_THAT(service.scannedPids, ElementsAre(0, 0x1FFB));
}

TEST(Tables, AnMgtAddsAFilterForEachEventTable)
{
    NotingService service;
    // Types 0x0100 to 0x017F are event tables. The list holds the first and the last of these and
    // one type on either side, which must add no filter.
    const QByteArray tables = "0000 fffb e0 00000000 f000  0100 fd00 e0 00000000 f000 "
                              "017f fd7f e0 00000000 f000  0200 fe00 e0 00000000 f000";
    feed(service, TableDecoder::Mgt, packets({section(0xC7, 0, "00 0004" + tables + "f000")}));
    EXPECT_THAT(service.filters, ElementsAre(0x1D00, 0x1D7F));
}

TEST(Tables, ADamagedTableIsPassedOverAndItsRepetitionRead)
{
    using Packets = QList<QByteArray>;
    // A repeated packet is legal in a transport stream and does no harm. Of the others, the X
    // breaks the checksum, 0x80 sets the error flag in the header, 0xF0 points 240 bytes ahead in
    // a packet of 188, and 0xFE claims an adaptation field of 254 bytes.
    const struct {
        const char *name;
        std::function<void(Packets &)> damage;
        bool readable;
    } cases[] = {
        {"a packet sent twice", [](Packets &all) { all.insert(1, all[1]); }, true},
        {"a packet lost", [](Packets &all) { all.removeAt(1); }, false},
        {"cut in the middle", [](Packets &all) { all = all.mid(0, 2); }, false},
        {"a wrong bit", [](Packets &all) { all[0][16] = 'X'; }, false},
        {"marked as damaged", [](Packets &all) { all[1][1] = '\x80'; }, false},
        {"a pointer beyond the packet", [](Packets &all) { all[0][4] = '\xF0'; }, false},
        {"an adaptation field beyond the packet", [](Packets &all) { all[0].replace(3, 2, "\x30\xFE"); },
         false},
    };
    for (const auto &each : cases) {
        Packets damaged = packets({longVct()});
        each.damage(damaged);
        NotingService once, twice;
        feed(once, TableDecoder::Vct, damaged);
        // The intact repetition follows in the same decoder, so remains of the damaged section
        // must not spoil it.
        feed(twice, TableDecoder::Vct, damaged + packets({longVct()}));
        EXPECT_EQ(programs(once).size(), each.readable ? 20 : 0) << each.name;
        EXPECT_EQ(programs(twice).size(), 20) << each.name;
    }
}

TEST(Tables, WhatIsOnlyAnnouncedIsNotInForceYet)
{
    const std::pair<TableDecoder::Table, QByteArray> cases[] = {
        {TableDecoder::Pat, pat},
        {TableDecoder::Pmt, pmt("02 e031 f000")},
        {TableDecoder::Vct, longVct()},
        {TableDecoder::Mgt, section(0xC7, 0, "00 0001 0100 fd00 e0 00000000 f000 f000")},
    };
    for (auto [table, now] : cases) {
        QByteArray next = now;
        // The lowest bit of byte 5 tells whether a table is in force already. The checksum covers
        // it and has to be renewed, or the section would be refused for the wrong reason.
        next[5] = char(next[5] & ~1);
        next = withRightCrc(next);
        NotingService service;
        feed(service, TableDecoder::Pat, packets({pat}));
        // Forgets the reading of the PAT, so that what is noted from here on comes from the table
        // under test.
        service.scannedPids.clear();
        feed(service, table, packets({next}));
        EXPECT_THAT(service.scannedPids + service.filters, IsEmpty()) << int(table);
        // The announcement goes first through the same decoder and must not make it take the valid
        // table for a repetition.
        feed(service, table, packets({next, now}));
        EXPECT_THAT(service.scannedPids + service.filters, testing::SizeIs(1)) << int(table);
    }
}

TEST(Tables, TheLibraryNeverSeesALengthThatLies)
{
    const QByteArray channel = vctChannel("WAAA", 7, 1, 1, 1);
    // The lengths or counts in these sections do not fit their contents, as with a count of 255
    // channels where one follows, or a descriptor of 255 bytes in a space of 3. The checksum has
    // to be right, so that only the check of the structure can refuse them.
    const struct {
        const char *name;
        TableDecoder::Table table;
        QByteArray section;
    } cases[] = {
        {"half a programme", TableDecoder::Pat, section(0x00, 1, "0001 e030 0002")},
        {"a section after the last", TableDecoder::Pat, section(0x00, 1, "0001 e030", 1, 0)},
        {"no header", TableDecoder::Pat, withRightCrc(QByteArray::fromHex("00b004 00000000"))},
        {"an empty PMT", TableDecoder::Pmt, section(0x02, 1, "")},
        {"programme descriptors", TableDecoder::Pmt, section(0x02, 1, "e031 ffff 02 e031 f000")},
        {"stream descriptors", TableDecoder::Pmt, pmt("02 e031 ffff")},
        {"one descriptor", TableDecoder::Pmt, pmt("02 e031 f003 0aff00")},
        {"half a stream", TableDecoder::Pmt, pmt("02 e031 f000 81 e0")},
        {"channel count", TableDecoder::Vct, section(0xC8, 1, "00 ff" + channel + "fc00")},
        {"channel descriptors", TableDecoder::Vct,
         section(0xC9, 1, "00 01" + channel.chopped(4) + "ffff fc00")},
        {"closing descriptors", TableDecoder::Vct, section(0xC8, 1, "00 01" + channel + "ffff")},
        {"table count", TableDecoder::Mgt, section(0xC7, 0, "00 ffff 0100 fd00 e0 00000000 f000 f000")},
    };
    for (const auto &each : cases) {
        // The check is asked directly first; the decoder must then refuse the same section,
        // without noting a PID or adding a filter.
        EXPECT_FALSE(isSoundSection(Section(each.section.begin(), each.section.end()))) << each.name;
        NotingService service;
        feed(service, TableDecoder::Pat, packets({pat}));
        service.scannedPids.clear();
        feed(service, each.table, packets({each.section}));
        EXPECT_THAT(service.scannedPids + service.filters, IsEmpty()) << each.name;
    }
}

} // namespace
