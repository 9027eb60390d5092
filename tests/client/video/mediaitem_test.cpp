/*
 * Checks the data that describes a piece of media and the choice of an input for it. Items derive
 * a title from local URLs and copy, reset and announce their properties, while resources compare
 * by the values they have set. The factory turns an item's URL, content type and flags into an
 * input kind.
 */
#include "video/inputs/playerinputfactory.h"
#include "video/mediaitem.h"
#include "video/mediaresource.h"

#include <support/testing.h>

#include <QMetaProperty>

using namespace velmo;

TEST(MediaItem, DerivesItsTitleFromTheUrl)
{
    // Only absolute local paths give a title, with escapes such as %20 decoded. A path that QUrl
    // splits at ? and # comes back whole, as in what?#1.ts, and a stray percent sign stays. A
    // derived title doesn't count as set.
    const struct {
        const char *url;
        const char *title;
    } cases[] = {
        {"file:///media/usb/My%20Film.mkv", "My Film.mkv"},
        {"/media/usb/50%.mp3", "50%.mp3"},
        {"/media/usb/what?#1.ts", "what?#1.ts"},
        {"livetv://", ""},
        {"film.ts", ""},
        {"http://example.com/film.ts", ""},
        {"https://example.com/film.ts", ""},
    };
    for (const auto &[url, title] : cases) {
        MediaItem item;
        item.setUrl(QUrl(url));
        EXPECT_EQ(item.title(), title) << url;
        EXPECT_FALSE(item.titleSet()) << url;
    }
}

TEST(MediaItem, AGivenTitleOutlastsUrlsAndEvenAReset)
{
    MediaItem item;
    item.setUrl(QUrl("/first.ts"));
    item.setUrl(QUrl("/second.ts"));
    EXPECT_EQ(item.title(), "second.ts");

    item.setTitle("Holiday");
    item.setUrl(QUrl("/third.ts"));
    EXPECT_EQ(item.title(), "Holiday");

    // The reset clears the title but not the fact that one was given, so later URLs still derive
    // none.
    item.reset();
    item.setUrl(QUrl("/fourth.ts"));
    EXPECT_EQ(item.title(), "");
}

TEST(MediaItem, EveryPropertyIsCopiedAndReset)
{
    const QMetaObject &meta = MediaItem::staticMetaObject;
    const MediaItem fresh;
    // Starts behind the properties inherited from QObject and picks up new ones of MediaItem by
    // itself.
    for (int index = meta.propertyOffset(); index < meta.propertyCount(); ++index) {
        const QMetaProperty property = meta.property(index);
        if (!property.isWritable())
            continue;
        MediaItem item;
        const QVariant initial = property.read(&fresh);
        // The value must differ from the default, or copying and resetting would prove nothing.
        // "7" converts to text, numbers and URLs; a type it can't convert to fails the write.
        ASSERT_TRUE(
            property.write(&item, initial.type() == QVariant::Bool ? QVariant(!initial.toBool()) : "7"));

        MediaItem copy(item);
        EXPECT_EQ(property.read(&copy), property.read(&item)) << property.name();
        copy.reset();
        // Compares two conditions: the default must be back for every name but playerWindow, which
        // has to survive the reset.
        EXPECT_EQ(property.read(&copy) == initial, property.name() != QByteArray("playerWindow"))
            << property.name();
    }
}

TEST(MediaItem, AssignmentAnnouncesOnlyWhatDiffers)
{
    MediaItem source;
    source.setArtist("Somebody");
    source.setTrickPlay(true);
    MediaItem item;
    QStringList heard;
    QObject::connect(&item, &MediaItem::artistChanged, [&] { heard << "artist"; });
    QObject::connect(&item, &MediaItem::albumChanged, [&] { heard << "album"; });
    QObject::connect(&item, &MediaItem::trickPlayChanged, [&] { heard << "trickPlay"; });
    QObject::connect(&item, &MediaItem::playerWindowChanged, [&] { heard << "playerWindow"; });

    item = source;
    item = source;
    // The second assignment repeats only playerWindow, which is announced even when unchanged,
    // while trickPlay stays silent although the source has set it.
    EXPECT_EQ(heard.join(' '), "artist playerWindow playerWindow");
}

TEST(MediaResource, EmptyValuesUnsetAndComparisonIsOneSided)
{
    MediaResource resource;
    EXPECT_EQ(resource.resolution(), QSize(-1, -1));
    resource.setSampleRate(48000);
    resource.setResolution(-1, 5);
    resource.setSampleRate(0);
    EXPECT_EQ(resource.resolution(), QSize(-1, 5));
    resource.setResolution(-1, -1);
    EXPECT_TRUE(resource.isNull());

    const MediaResource plain({}, "video/mp4");
    MediaResource english = plain;
    english.setLanguage("eng");
    // A language missing on the left is not compared, one missing on the right is, so the order of
    // the operands matters.
    EXPECT_TRUE(plain == english);
    EXPECT_TRUE(english != plain);
}

TEST(PlayerInputFactory, ChoosesByTheFirstRuleThatFits)
{
    using Kind = PlayerInput::Kind;
    enum Flag { Plain, Recording, Adapter };
    // The order of the rules shows in rows that fit several: a local file wins over the Adapter
    // flag, and the Recording flag over the .m3u8 ending. Matching is case-sensitive, so list.M3U8
    // with application/x-mpegurl falls through to Network.
    const struct {
        const char *url;
        const char *contentType;
        Flag flag;
        Kind kind;
    } cases[] = {
        {"/media/usb/film.mkv", "", Plain, Kind::File},
        {"file:///media/usb/film.mkv", "", Adapter, Kind::File},
        {"/media/usb/photo.jpg", "image/jpeg", Plain, Kind::None},
        {"file:///media/usb/list.m3u8", "", Plain, Kind::Hls},
        {"http://host/list.m3u8?token=a.b", "", Plain, Kind::Hls},
        {"http://host/list.m3u8", "", Recording, Kind::Network},
        {"http://host/list", "application/x-mpegURL", Plain, Kind::Hls},
        {"http://host/list", "application/vnd.apple.mpegurl", Plain, Kind::Hls},
        {"http://host/list.M3U8", "application/x-mpegurl", Plain, Kind::Network},
        {"livetv://", "", Adapter, Kind::LiveTv},
        {"http://host/tuner", "", Adapter, Kind::TuningAdapter},
        {"https://host/film.mp4", "", Plain, Kind::Network},
        {"rtsp://host/film", "", Plain, Kind::Network},
        {"ftp://host/film.ts", "", Plain, Kind::None},
    };
    for (const auto &row : cases) {
        MediaItem item;
        item.setUrl(QUrl(row.url));
        item.setContentType(row.contentType);
        item.setZuvadAR(row.flag == Recording);
        item.setIsEdta(row.flag == Adapter);
        EXPECT_EQ(PlayerInputFactory::inputKind(item), row.kind) << row.url << ' ' << row.contentType;
    }
}
