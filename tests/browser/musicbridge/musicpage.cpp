/*
 * Sets up the page on which the music tests run and carries their questions to it. The page's
 * script holds the helpers and a log; tests run scripts against it, and record turns events into
 * lines that heard waits for and takes away. Changes to people go through a file in /data/music,
 * which the tests expect the service to notice.
 */
#include "musicpage.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// The header's extern "C" declaration also holds for this definition, so the name stays unmangled.
char videoIsPlaying;

namespace velmo::test {

namespace {

// In has, a property that throws counts as missing, because objects of the plug-in may refuse a
// name. Show tries item first, so arrays are written element by element, then canonicalName for
// users, and name for the rest.
constexpr char page[] = R"(<script>
    S = Spotify.Session;
    next = (object, event) => new Promise(resolve => object.addEventListener(event, function once(...values) {
        object.removeEventListener(event, once);
        resolve(values);
    }));
    ask = (kind, ...values) => new Promise(resolve => Spotify[kind].create(...values, resolve));
    for (const kind of ['Track', 'Album', 'Artist', 'Playlist'])
        window[kind.toLowerCase()] = id => Spotify[kind].create(`spotify:${kind.toLowerCase()}:${id}`);

    log = [];
    const has = (value, name) => { try { return value[name] !== undefined } catch { return false } };
    const show = value => typeof value !== 'object' || !value ? value
        : has(value, 'item') ? `[${Array.from({ length: value.length }, (_, i) => show(value[i]))}]`
        : has(value, 'canonicalName') ? value.canonicalName() : value.name();
    record = (object, ...events) => events.forEach(event => object.addEventListener(event, (...values) =>
        log.push([event, ...values.filter(value => value !== object).map(show)].join(' '))));
</script>)";

// Works on copies, one level for each recursion, so the given tree stays as it was. A missing
// member on the path becomes an object.
QJsonValue replaced(const QJsonValue &tree, QStringList path, const QJsonValue &value)
{
    if (path.isEmpty())
        return value;
    QJsonObject object = tree.toObject();
    const QString key = path.takeFirst();
    object[key] = replaced(object[key], path, value);
    return object;
}

} // namespace

void MusicPage::reload()
{
    writeFile("/.velmo/apps/jukebox/index.html", page);
    host.open("file:///.velmo/apps/jukebox/index.html");
}

void MusicPage::logIn()
{
    ASSERT_EQ(host.evaluate("S.create(Spotify.SessionConfig), S.login('guest', 'music', false, ''), await "
                            "next(S, 'LoggedIn')"),
              "0");
}

void MusicPage::expectAll(const QList<Case> &cases)
{
    for (const auto &[script, result] : cases)
        EXPECT_EQ(host.evaluate(script), result) << qPrintable(script);
}

QStringList MusicPage::heard(int lines)
{
    EXPECT_TRUE(host.waitFor(QString("log.length >= %1").arg(lines)));
    // An empty log would give one empty line, not an empty list.
    return host.evaluate("log.splice(0).join('|')").split('|');
}

void MusicPage::changePeople(const QString &path, const QByteArray &json)
{
    // The first change starts from the installed sample, later ones from the test's own file, so
    // they add up.
    const QByteArray own = readFile("/data/music/people.json");
    const QJsonObject people =
        QJsonDocument::fromJson(own.isEmpty() ? readFile("/opt/velmo/music/people.json") : own).object();
    // The brackets let a bare null, number or string through, since a JSON document is an array or
    // an object.
    const QJsonValue value = QJsonDocument::fromJson("[" + json + "]").array().first();
    writeFile("/data/music/people.json",
              QJsonDocument(replaced(people, path.split('/'), value).toObject()).toJson());
}

} // namespace velmo::test
