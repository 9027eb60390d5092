/*
 * Checks the device settings from the file on disk to the properties and back, and the parental
 * rating rules that depend on them. Tests load a small JSON document, change values and save,
 * while a recorder collects the names of the change signals in order. The first load announces
 * everything, but a setter stays silent until the save, which then names just what differs. Rating
 * limits likewise count only once they are saved or loaded.
 */
#include "helpers.h"
#include "settings/devicesettings.h"

#include <support/logcapture.h>

using namespace velmo;
using namespace velmo::test;

namespace {

struct DeviceSettingsTest : testing::Test {
    void load(const QByteArray &document)
    {
        writeFile(deviceFile, document);
        // A failed ASSERT leaves only this helper, so the calling test would still run on.
        ASSERT_TRUE(settings.loadFromLocalFile());
    }
    /// The change signals that the save brings.
    QString save()
    {
        // Drops what earlier steps announced, so that the returned names belong to this save
        // alone.
        changes.take();
        EXPECT_TRUE(settings.save());
        EXPECT_TRUE(waitUntil([&] { return !settings.saving(); }));
        return changes.take();
    }

    // The capture comes first so that it also covers the construction of the settings, and the
    // recorder comes last because it connects to them.
    LogCapture log;
    DeviceSettings settings{"/.velmo", {}};
    Changes changes{settings};
};

// The order counts, since the tests compare the whole text with the signals as they arrive.
const QString allChanges =
    "deviceName modulation channelsList country postalCode weatherMetric screenSaverSource time24 headendId "
    "provider liveTvShareWatch liveTvShowLike screenSaverIdleTime acceptBeta closedCaptions "
    "screenSaverSleepTime adultContentCode adultContentHide timezone stretchVideo editChannelsType "
    "edtaDeviceUuid parentalTVGuidelines parentalTVMPAA";

} // namespace

TEST_F(DeviceSettingsTest, TheFirstLoadAnnouncesEverythingOnce)
{
    // Before the first load the value is plain false. The default of true comes only with the
    // load, even from an empty document.
    EXPECT_FALSE(settings.time24());
    load("{}");
    EXPECT_EQ(changes.take(), allChanges + " settings");
    EXPECT_TRUE(settings.time24());
    EXPECT_EQ(settings.timezone(), "America/New_York");
    EXPECT_FALSE(settings.adultContentHide());
    // Nothing has changed since the load, so not even the general "settings" signal is sent.
    EXPECT_EQ(save(), "");
}

TEST_F(DeviceSettingsTest, AReceiverMaySaveDuringTheFirstLoad)
{
    // The device name is announced first, so this save runs in the middle of the load. The
    // remaining signals must still follow in their usual order, and more may come after them.
    QObject::connect(&settings, &DeviceSettings::deviceNameChanged, [&] { settings.save(); });
    load("{}");
    EXPECT_TRUE(changes.take().startsWith(allChanges));
}

TEST_F(DeviceSettingsTest, EachPropertyHasItsKeyAndIsAnnouncedByTheSave)
{
    // Each row has a property, the dotted path of its key in the document, and a value unlike the
    // one that an empty document gives. An equal value would bring no signal at the save.
    const std::tuple<const char *, const char *, QVariant> cases[] = {
        {"deviceName", "manual_name", "Den"},
        {"modulation", "livetv.modulation", "8VSB"},
        {"country", "location.country", "CA"},
        {"postalCode", "location.postal_code", "H2X"},
        {"weatherMetric", "weather.metric", false},
        {"screenSaverSource", "client_data.screensaver.source", 4},
        {"time24", "time.time_24", false},
        {"headendId", "livetv.headend_id", "h"},
        {"provider", "livetv.tv_provider", "p"},
        {"liveTvShareWatch", "livetv.share_watch", true},
        {"liveTvShowLike", "client_data.show_like", false},
        {"screenSaverIdleTime", "client_data.screensaver.idle_time", 5},
        {"acceptBeta", "accept_beta", true},
        {"closedCaptions", "livetv.closed_captions", true},
        {"screenSaverSleepTime", "client_data.screensaver.sleep_time", 60},
        {"adultContentCode", "parental.lock_code", "0000"},
        {"adultContentHide", "parental.hide_content", true},
        {"timezone", "time.timezone", "America/Denver"},
        {"stretchVideo", "client_data.stretch_video", false},
        {"editChannelsType", "client_data.editChannelsType", "All"},
        {"edtaDeviceUuid", "client_data.edta_uuid", "u"},
        {"parentalTVGuidelines", "client_data.parental.tvguidelines", "TV-G"},
        {"parentalTVMPAA", "client_data.parental.tvmpaa", "R"},
    };
    load("{}");
    changes.take();
    for (const auto &[property, key, value] : cases) {
        ASSERT_TRUE(settings.setProperty(property, value)) << property;
        EXPECT_EQ(settings.get(key), value) << property;
        // Both sides become JSON values first, so that they are compared as they would be stored.
        EXPECT_EQ(json::Value(settings.property(property)), json::Value(value)) << property;
    }
    EXPECT_EQ(changes.take(), "");
    // The channel list is the one property not set above. It is removed together with its leading
    // blank, or two blanks would remain.
    EXPECT_EQ(save(), QString(allChanges).remove(" channelsList") + " settings");
}

TEST_F(DeviceSettingsTest, ALockCodeHidesAdultContentAtEveryStartAndStaysOutOfTheLog)
{
    load(R"({"parental":{"lock_code":"q7x1", "hide_content":false}})");
    // The document says not to hide, but a lock code turns hiding on at the load. It can be
    // switched off afterwards, as the next lines do.
    EXPECT_TRUE(settings.adultContentHide());
    settings.setAdultContentCode("z9y2");
    settings.setAdultContentHide(false);
    EXPECT_EQ(save(), "adultContentCode adultContentHide settings");
    settings.load(true);
    // The log is searched only after this line has appeared, so it covers both loads and the save,
    // and with them the old and the new code.
    ASSERT_TRUE(waitUntil([&] { return log.contains(R"(Succesfully loaded "device settings")"); }));

    EXPECT_FALSE(log.contains("q7x1") || log.contains("z9y2"));
    EXPECT_EQ(stored(deviceFile).get("parental").get("lock_code").asQString(), "z9y2");
    // The file holds the lock code as readable text, so group and others must not be able to read
    // it.
    EXPECT_FALSE(QFile::permissions(deviceFile) & (QFile::ReadGroup | QFile::ReadOther));
}

TEST_F(DeviceSettingsTest, ChangesAndCountsChannels)
{
    load(R"({"channels":[{"virtual_channel_id":"2.1", "details":{"is_major":true}},
                         {"virtual_channel_id":"7.1"}, {"virtual_channel_id":"7.1", "details":{}}]})");
    EXPECT_EQ(settings.readChannelsMajorCount(), 1);
    // An unknown channel returns false and leaves nothing to save.
    EXPECT_FALSE(settings.setVirtualChannelIsFiltered("9.9", true));
    EXPECT_EQ(save(), "");

    EXPECT_TRUE(settings.setVirtualChannelIsFiltered("7.1", true));
    EXPECT_TRUE(settings.setVirtualChannelProgram("7.1", 4));
    EXPECT_EQ(save(), "channelsList settings");
    // Channel 7.1 is listed twice, and only its first entry is changed. The two changes to it are
    // announced as one.
    QVariantList channels = settings.channelsList();
    EXPECT_TRUE(channels[1].toMap()["is_filtered"].toBool());
    EXPECT_EQ(channels[1].toMap()["program_id"], "4");
    EXPECT_FALSE(channels[2].toMap()["is_filtered"].toBool());

    // The same channels in another order do not count as a change.
    std::reverse(channels.begin(), channels.end());
    settings.setChannels(channels);
    EXPECT_EQ(save(), "");

    // A value that is no list is logged and leaves no channel to change, but the save still
    // announces the channel list.
    settings.setChannels("no list");
    EXPECT_FALSE(settings.setVirtualChannelIsFiltered("7.1", true));
    EXPECT_EQ(save(), "channelsList settings");
    EXPECT_TRUE(log.contains("invalid channel array received"));
}

// Without a limit everything is granted, and with one an unrated program still is. The stream's
// rating outranks the guide's, which is used only when the stream has none: under TV-14, a stream
// with TV-PG passes despite TV-MA in the guide. Two ratings in one text are refused, even
// "TV-Y,TV-Y7" under TV-Y7, but a content letter as in "TV-14,D" is not a second rating. With
// limits of TV-NR and NR everything passes.
TEST_F(DeviceSettingsTest, GrantsRatingsByTheSavedLimits)
{
    const struct {
        const char *tvLimit, *filmLimit, *stream, *guide;
        bool granted;
    } cases[] = {
        {"", "", "TV-MA", "X", true},
        {"TV-14", "", "", "", true},
        {"TV-14", "", "TV-14,D", "", true},
        {"TV-14", "", "tv-ma", "", false},
        {"TV-14", "", "", "TV-MA", false},
        {"TV-14", "", "TV-PG", "TV-MA", true},
        {"TV-14", "", "", "G", false},
        {"TV-14", "", "TV-MA-D", "", true},
        {"TV-Y7", "PG-13", "TV-Y", "PG-13", true},
        {"TV-Y7", "PG-13", "TV-Y,TV-Y7", "", false},
        {"TV-Y7", "PG-13", "TV-Y7", "R", false},
        {"TV-MA", "NC-17", "TV-NR", "", false},
        {"TV-MA", "NC-17", "PG,R", "", false},
        {"TV-14", "PG-13", "", "TV-14,LV,R", false},
        {"TV-NR", "NR", "TV-MA", "X", true},
    };
    load("{}");
    settings.setParentalTVGuidelines("TV-Y");
    // The limit was set but not saved, so it does not apply yet.
    EXPECT_TRUE(settings.isRatingGranted("TV-MA", ""));
    for (const auto &c : cases) {
        const QString limits = R"({"client_data":{"parental":{"tvguidelines":"%1", "tvmpaa":"%2"}}})";
        load(limits.arg(c.tvLimit, c.filmLimit).toUtf8());
        EXPECT_EQ(settings.isRatingGranted(c.stream, c.guide), c.granted)
            << c.stream << '/' << c.guide << " under " << c.tvLimit << '/' << c.filmLimit;
    }
}

TEST(ParentalRatings, AreCleanedIntoLists)
{
    // A missing dash is put into the rating, and what follows is split off with commas, so
    // "TVY7-FV" becomes "TV-Y7,FV". A closing bracket leaves a comma at the end. Texts that stand
    // for no rating become empty, and small letters are left as they are.
    const std::pair<const char *, const char *> cases[] = {
        {"TV-PG (DL)", "TV-PG,DL,"},
        {"TVY7-FV", "TV-Y7,FV"},
        {"TV14-D-L-S-V", "TV-14,D,L,S,V"},
        {"TV-14-LV, R", "TV-14,LV,R"},
        {"TVMA", "TV-MA"},
        {"N/A", ""},
        {"TV-NONE", ""},
        {"tvma", "tvma"},
    };
    for (const auto &[rating, cleaned] : cases)
        EXPECT_EQ(DeviceSettings::cleanRating(rating), cleaned);
}
