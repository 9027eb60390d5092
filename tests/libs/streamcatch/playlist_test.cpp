#include <streamcatch/address.h>
#include <streamcatch/variantchoice.h>

#include <support/testing.h>

using namespace velmo;
using namespace velmo::hls;

TEST(Playlist, ReadsWhatItsTagsSayOfEachSegment)
{
    const Playlist list = Playlist::parse(
        "\xEF\xBB\xBF#EXTM3U\r\n#EXT-X-TARGETDURATION:10\r\n#EXT-X-MEDIA-SEQUENCE:-1\r\n"
        "#EXT-X-PROGRAM-DATE-TIME:2024-03-17T11:00:00+01:00\n# a remark\n \n"
        "#EXTINF:9.5,One, two\n#EXT-X-BYTERANGE:100@50\n\ta.ts \n"
        "#EXT-X-KEY:METHOD=AES-128, URI=\"k?a=1,2\",IV=0x1FF\n"
        "#EXT-X-BYTERANGE:7\n#EXTINF:10\na.ts\n"
        "#EXT-X-KEY:METHOD=NONE\n#EXT-X-DISCONTINUITY\n"
        "#EXT-X-PROGRAM-DATE-TIME:2024-03-17T12:00:00.000Z\n#EXTINF:4,\nb.ts\n#EXT-X-ENDLIST");
    ASSERT_EQ(list.segments.size(), 3u) << list.failureText;
    const Segment &second = *list.find(0), &third = *list.find(1);
    EXPECT_EQ(std::tuple(second.uri, second.offset, second.length, second.key->uri),
              std::tuple("a.ts", 150u, 7u, "k?a=1,2"));
    EXPECT_EQ(second.key->iv, (Block{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 255}));
    EXPECT_TRUE(third.discontinuity && !third.key && !third.length && list.ended);
    EXPECT_EQ(list.duration(), 23.5);
    EXPECT_EQ(&list.segmentAt(9.5), &second);
    EXPECT_EQ(&list.segmentAt(99), &third);
    EXPECT_EQ(list.timeOfDate(*parseDate("2024-03-17T05:00:12-0500")), 12);
    EXPECT_EQ(list.timeOfDate(*parseDate("2024-03-17T11:00:00")), 19.5) << "in the gap";
    for (const char *text : {"", "noon", "2024-02-30T10:00:00Z", "2024-03-17T10:00", "2024-03-17T10:00:00+x"})
        EXPECT_FALSE(parseDate(text)) << text;
}

TEST(Playlist, RefusesWhatItCannotPlayAndSaysWhy)
{
    const struct {
        const char *text;
        StreamFailure failure;
        const char *reason;
    } cases[] = {
        {"<html>", StreamFailure::Damaged, "#EXTM3U"},
        {"#EXTM3U\n#EXT-X-ENDLIST", StreamFailure::Damaged, "empty"},
        {"#EXTM3U\na.ts", StreamFailure::Damaged, "#EXTINF"},
        {"#EXTM3U\n#EXTINF:nan,\na.ts", StreamFailure::Damaged, "line 2"},
        {"#EXTM3U\n#EXTINF:1,\n#EXT-X-BYTERANGE:0@1\na.ts", StreamFailure::Damaged, "line 3"},
        {"#EXTM3U\n#EXT-X-KEY:METHOD=AES-128,URI=\"k\",IV=0xZZ", StreamFailure::Damaged, "line 2"},
        {"#EXTM3U\n#EXT-X-KEY:METHOD=SAMPLE-AES,URI=\"k\"", StreamFailure::Unsupported, "protected"},
        {"#EXTM3U\n#EXT-X-MAP:URI=\"init.mp4\"", StreamFailure::Unsupported, "MP4"},
    };
    for (const auto &row : cases) {
        const Playlist list = Playlist::parse(row.text);
        EXPECT_EQ(list.failure, row.failure) << row.text;
        EXPECT_THAT(list.failureText, testing::HasSubstr(row.reason));
    }
}

TEST(Address, LeadsOnlyToHttpAndHttps)
{
    const std::pair<const char *, const char *> cases[] = {
        {"../a b.ts?x=1#part", "https://host/a%20b.ts?x=1"},
        {"//other/a.ts", "https://other/a.ts"},
        {"/a\r\nHeader: 1", "https://host/a%0D%0AHeader:%201"},
        {"HTTP://other:81/a.ts", "http://other:81/a.ts"},
        {"file:///etc/passwd", ""},
        {"ftp://host/a.ts", ""},
    };
    for (const auto &[reference, url] : cases)
        EXPECT_STRCASEEQ(resolve(reference, "https://host/live/list.m3u8?token=1").c_str(), url);
    EXPECT_EQ(loggable("http://me:secret@host/a@b?token=1"), "http://host/a@b");
}

TEST(VariantChoice, FollowsTheOptionOrElseTheConnection)
{
    const Playlist master =
        Playlist::parse("#EXTM3U\n#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID=\"apart\",URI=\"sound\"\n"
                        "#EXT-X-STREAM-INF:BANDWIDTH=10,CODECS=\"mp4a.40.2\"\nradio\n"
                        "#EXT-X-STREAM-INF:CODECS=\"avc1.4d,mp4a.40.2\",BANDWIDTH=2000\nmiddle\n"
                        "#EXT-X-STREAM-INF:BANDWIDTH=1000\nlow\n"
                        "#EXT-X-STREAM-INF:BANDWIDTH=4000\nhigh\n"
                        "#EXT-X-STREAM-INF:BANDWIDTH=5000,AUDIO=\"apart\"\nsilent\n"
                        "#EXT-X-STREAM-INF:BANDWIDTH=6000,CODECS=\"hvc1.2\"\nhevc\n");
    const std::pair<const char *, const char *> options[] = {{"a", "middle"},
                                                             {"a#quality=low", "low"},
                                                             {"a#seek=1&quality=high", "high"},
                                                             {"a#quality=3999", "middle"}};
    for (const auto &[url, uri] : options)
        EXPECT_EQ(VariantChoice(master.variants, Options::of(url).mostBitRate).best()->uri, uri) << url;

    VariantChoice choice(master.variants, std::nullopt);
    std::string current = "middle";
    const std::pair<int, const char *> steps[] = {
        {8000, "high"}, {4800, "high"}, {800, "low"}, {80000, "low"}, {80000, "middle"}};
    for (const auto &[bitRate, uri] : steps) {
        choice.noteTransfer(bitRate / 8, 1);
        EXPECT_EQ(current = choice.best(current)->uri, uri) << bitRate;
    }
}
