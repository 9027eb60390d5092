#include "local/mediatypetable.h"

#include <support/testing.h>

using namespace velmo;

namespace {

MediaTypeTable table()
{
    test::writeFile("/tmp/mime.types", "#video/x\tcomment\n"
                                       "video/x blanks\n"
                                       "audio/x\tmkv\n"
                                       "video/x-matroska\t\tmkv\tthird\n"
                                       "video/mpeg\tmpg mpeg\r\n"
                                       "audio/mpeg\tmp3\n"
                                       "text/plain\ttxt\n"
                                       "image/jpeg\tjpg");
    return MediaTypeTable::load("/tmp/mime.types");
}

} // namespace

TEST(MediaTypeTable, KnowsFilesByTheirLastSuffix)
{
    const std::pair<const char *, int> cases[] = {
        {"a.mkv", 1}, {"a.mp3.MPEG", 1}, {"a.mp3", 2},    {"a.jpg", 3},   {"a.txt", 0},
        {"mp3", 0},   {"a.comment", 0},  {"a.blanks", 0}, {"a.third", 0},
    };
    for (const auto &[name, type] : cases)
        EXPECT_EQ(table().mediaTypeOf(name), type) << name;
    EXPECT_EQ(MediaTypeTable::load("/tmp/missing").mediaTypeOf("a.mp3"), 0);
}

TEST(MediaTypeTable, ChoosesAmongAServersAddresses)
{
    const auto video = LocalSource::MediaTypeVideo;
    const struct {
        LocalSource::MediaType type;
        const char *contentType;
        QStringList alternatives;
        const char *best;
        bool playable;
    } cases[] = {
        {video, "", {"RTSP://s/a.mpg", "http://s/a.mkv", "http://s/a.mpg"}, "http://s/a.mpg", true},
        {video, "Video/MPEG", {"", "http://s/a.mpg", "http://s/a.mkv"}, "http://s/a.mpg", true},
        {video, "", {"http://s/a.mkv", "http://s/b.mkv", "http://s/c.MPG"}, "http://s/b.mkv", true},
        {video, "video/odd", {"http://s/a.mpg"}, "http://s/own", false},
        {LocalSource::MediaTypeAudio, "", {"http://s/a.mp3", "http://s/a.mpg"}, "http://s/a.mp3", true},
        {LocalSource::MediaTypePicture, "", {"http://s/a.jpg"}, "http://s/own", true},
        {video, "", {"http://s/a.mpg?formatID=1"}, "http://s/a.mpg", true},
        {video, "", {"http://s/a.mpg?formatID=1&t=a%26b+c&formatID"}, "http://s/a.mpg?t=a%26b+c", true},
    };
    for (const auto &c : cases) {
        LocalSource source;
        source.url = "http://s/own";
        source.mediaType = c.type;
        source.contentType = c.contentType;
        source.alternativeUrls = QUrl::fromStringList(c.alternatives);
        EXPECT_EQ(table().chooseBestUrl(&source).toEncoded(), c.best);
        EXPECT_EQ(source.playable, c.playable) << c.best;
    }
}
