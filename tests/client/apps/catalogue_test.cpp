/*
 * Gives made-up server answers and descriptor files to the app catalogue and checks which apps
 * come out. load() puts an answer on the test server and returns once finishLoad has come; after
 * that the tests read the catalogue's map or the models that follow it. An answer that is unusable
 * as a whole leaves the earlier list in place, while one that breaks midway leaves the entries
 * before the break.
 */
#include "appstest.h"

#include "apps/appsmodel.h"
#include "settings/localsettings.h"

namespace velmo::test {
namespace {

using Catalogue = AppsTest;

TEST_F(Catalogue, ReadsAnEntryInTheViewersLanguage)
{
    client().localSettings()->setLanguage(QLocale::French);
    // The id comes twice and the later entry wins. Its French part has a name but no description,
    // so the description falls back to the untranslated one. The size doesn't fit in 32 bits.
    server.answer("/moved", {200, R"([{"app_id": "news", "name": "Old"},
        {"app_id": "news", "name": "News", "description": "All of it", "version": "1.2", "type": "html",
         "version_size": 5000000000, "stop_media": true, "thumb": "http://x/t.png", "splash": "http://x/s.png",
         "options": {"pause_key": 27, "back_key": 14}, "categories": [{"category_id": 1, "name": "Talk"}],
         "translations": {"fr": {"name": "Nouvelles"}}}])"});
    EXPECT_EQ(load({302, {}, {"Location: /moved"}}), QNetworkReply::NoError);
    EXPECT_EQ(server.requests().first().url.query(), "client_id=02005E100001");

    const AppPointer app = catalogue().getServerAppDesc("news");
    ASSERT_TRUE(app && catalogue().isServerAppsReady());
    EXPECT_EQ(app->name(), "Nouvelles");
    EXPECT_EQ(app->description(), "All of it");
    EXPECT_EQ(app->compressedSize(), 5000000000);
    EXPECT_EQ(app->pauseKey(), 27);
    EXPECT_EQ(app->options()["back_key"], 14);
    EXPECT_TRUE(app->stopMedia() && app->isNetworkApp());
    EXPECT_EQ(app->thumbUrl(), "apps/thumbs/app-news.png");
    EXPECT_EQ(app->splashUrl(), "http://x/s.png");
    EXPECT_EQ(app->zipFileName(), "news-1.2.zip");
    EXPECT_EQ(app->sigUrl("2.0"), server.url("/api/v2/apps/news/signature?version=2.0"));
    EXPECT_EQ(app->sigFilePath(), appsFolder + "news/signature.xml");
}

TEST_F(Catalogue, KeepsWhatItCanOfABadAnswer)
{
    // A broken structure ends the reading: the 7 between "a" and "b" costs "b" as well. An id or
    // version that is unfit for a path costs just its own entry, so "good" still gets in after
    // nine refused ones.
    const struct {
        HttpResponse answer;
        const char *ids;
        const char *complaint;
    } cases[] = {
        {{404}, "old", "Error pulling AppsServerComm data"},
        {{200, "[{"}, "old", "Error parsing Json request"},
        {{200, "{}"}, "old", "apps list. Not an array.."},
        {{200, "[]"}, "old", "Empty response."},
        {{200, R"([{"app_id": "a"}, 7, {"app_id": "b"}])"}, "a", "app description. Not an object.."},
        {{200, R"([{"app_id": "a"}, {"app_id": "b", "categories": 1}])"}, "a", "categories. Not an array.."},
        {{200, R"([{"app_id": "a"}, {"app_id": "b", "categories": [1]}])"}, "a", "category. Not an object.."},
        {{200,
          R"([{"app_id": "../x"}, {"app_id": ""}, {}, {"app_id": ".."}, {"app_id": "."}, {"app_id": "a/b"},
                   {"app_id": "a\u0000b"}, {"app_id": "run_info"}, {"app_id": "v", "version": "/../../x"},
                   {"app_id": "good"}])"},
         "good",
         "Skipping the app"},
    };
    for (const auto &[answer, ids, complaint] : cases) {
        SCOPED_TRACE(complaint);
        // Each case starts from "old" again, and the log is captured after this load, so the
        // complaint must stem from the answer under test.
        load({200, R"([{"app_id": "old"}])"});
        const LogCapture log;
        // Unusable JSON still ends with NoError, so the outcome alone doesn't tell a caller
        // whether the list was replaced.
        EXPECT_EQ(load(answer) != QNetworkReply::NoError, answer.status == 404);
        EXPECT_EQ(catalogue().serverApps().keys().join(' '), ids);
        EXPECT_TRUE(log.contains(complaint));
    }
}

TEST_F(Catalogue, MakesNoMoreAppsOfAnAnswerThanTheGuiThreadCanBear)
{
    QByteArray entries = R"({"app_id": "first"})";
    for (int number = 0; number < 5000; ++number)
        entries += R"(, {"app_id": "a)" + QByteArray::number(number) + "\"}";
    load({200, '[' + entries + ']'});
    EXPECT_TRUE(catalogue().isServerAppsReady());
    EXPECT_EQ(catalogue().serverApps().size(), 1000);
    // "first" sorts behind the ids with "a", so its presence shows that the limit isn't applied in
    // the order of ids.
    EXPECT_TRUE(catalogue().getServerAppDesc("first"));
}

TEST_F(Catalogue, ADescriptorFileNeedsIdVersionAndType)
{
    // The expected text is id, space and version, or empty if the file is refused. Spaces in an id
    // are kept, the first of two versions counts, and chopped(2) cuts into the closing tag.
    const std::pair<QByteArray, QString> cases[] = {
        {descriptorOf("a"), "a 1.0"},
        {descriptorOf("<![CDATA[a]]>"), "a 1.0"},
        {descriptorOf(" a "), " a  1.0"},
        {descriptorOf("a", "1</version><version>2"), "a 1"},
        {descriptorOf("<b>a</b>"), ""},
        {descriptorOf("../a"), ""},
        {descriptorOf("a", ""), ""},
        {descriptorOf("a", "1", ""), ""},
        {descriptorOf("a").replace("app>", "App>"), ""},
        {descriptorOf("a").chopped(2), ""},
    };
    for (const auto &[text, expected] : cases) {
        writeFile("/tmp/descriptor.xml", text);
        const AppPointer app = AppDesc::fromFile("/tmp/descriptor.xml", true, false);
        EXPECT_EQ(app ? app->id() + ' ' + app->version() : "", expected) << text.constData();
    }
    writeFile("/tmp/descriptor.xml", descriptorOf("a", ""));
    // The id alone is enough here, while fromFile() refuses the same text for its empty version.
    EXPECT_EQ(AppDesc::appIdFromDesc("/tmp/descriptor.xml"), "a");
    EXPECT_EQ(AppDesc::appIdFromDesc("/tmp/none.xml"), "");
}

TEST_F(Catalogue, TheModelListsFeaturedOrOtherAppsInOrder)
{
    place("mine", ".local");
    place("unlisted");
    client();
    AppsModel others;
    AppsModel featured;
    featured.setFeatured(true);
    EXPECT_FALSE(others.get(0).isValid());

    load(
        {200,
         R"([{"app_id": "a", "name": "apple", "sort_order": 5}, {"app_id": "x", "name": "x", "sort_order": 1},
                   {"app_id": "z", "name": "Zebra", "sort_order": 5}, {"app_id": "mine", "featured": true},
                   {"app_id": "top", "name": "Top", "featured": true}])"});
    const auto names = [](const AppsModel &model) {
        QStringList names;
        for (int row = 0; row < model.count(); ++row)
            names << model.data(model.index(row), AppDesc::Name).toString();
        return names.join(", ");
    };
    // "mine" is a local app and leads this list although the server calls it featured. Then the
    // order number decides, and after it the name by character code: "Zebra" comes before "apple",
    // as Z is 90 and a is 97. "unlisted" is on the disk but not in the catalogue, and isn't shown.
    EXPECT_EQ(names(others), "mine, x, Zebra, apple, File Browser");
    EXPECT_EQ(names(featured), "Top");
    // get() moves a row outside the list to a valid one, here the first. data() answers with an
    // invalid value instead: the rows are 0 to 4, so index(5) is one too far.
    EXPECT_EQ(others.get(-3).toMap()["appId"], "mine");
    EXPECT_EQ(others.get(99).toMap().keys().join(' '),
              "appId description name networkApp shortDescription thumb version");
    EXPECT_FALSE(others.data(others.index(0), 7).isValid() || others.data(others.index(5), 0).isValid());
}

} // namespace
} // namespace velmo::test
