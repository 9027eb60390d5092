/*
 * Fetches the catalogue of apps and turns it into app descriptors. load() sends the request,
 * await() passes the finished reply to onAppsListReply(), a worker runs readCatalogue() on the
 * body, and take() puts the result into the map before finishLoad is emitted. A failed request or
 * an unreadable answer leaves the apps of the previous catalogue in place.
 */
#include "appsservercomm.h"

#include "application.h"
#include "device/deployment.h"
#include "device/deviceinfo.h"
#include "http/replies.h"
#include "maker/servercomm.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <optional>

namespace velmo {

using namespace std::chrono_literals;

namespace {

// In bytes: 4 << 20 is 4,194,304, or 4 MiB.
constexpr qint64 longestCatalogue = 4 << 20;
/// The GUI thread makes an object of each, and the apps page a tile.
constexpr unsigned mostApps = 1000;

void complain(const char *what)
{
    logError() << "AppsServerComm::onAppsListReply(): Error parsing" << what;
}

/// Nothing for an entry of the wrong shape. Its texts are in the language, such as "fr", where it has them.
std::optional<AppFacts> readEntry(const json::Value &entry, const QString &language)
{
    if (!entry.isObject()) {
        complain("app description. Not an object..");
        return {};
    }
    const json::Value categories = entry.get("categories");
    // Null passes and leaves the app without categories; any other value that is not an array
    // rejects the entry.
    if (!categories.isArray() && !categories.isNull()) {
        complain("app categories. Not an array..");
        return {};
    }
    AppFacts facts;
    for (unsigned index = 0; index < categories.size(); ++index) {
        const json::Value category = categories.get(index);
        if (!category.isObject()) {
            complain("app category. Not an object..");
            // One malformed category rejects the whole app, and with it the rest of the catalogue,
            // as readCatalogue() stops there.
            return {};
        }
        facts.categories.append({category.get("category_id").asInt(), category.get("name").asQString()});
    }

    const auto text = [&](const char *key) { return entry.get(key).asQString(); };
    facts.readListing(entry, language);
    facts.id = text("app_id");
    facts.version = text("version");
    facts.type = text("type");
    facts.splash = text("splash");
    facts.hasSplash = true;
    facts.downloadUrl = text("package");
    facts.compressedSize = entry.get("version_size").asInt64();
    facts.appSig = text("version_sig").toUtf8();
    facts.publicKey = text("public_key");
    facts.publicKeySig = text("public_key_sig");
    facts.networkApp = true;
    return facts;
}

} // namespace

/// What an answer says, up to the first entry that can't be read.
struct AppsServerComm::Catalogue {
    bool readable = false;
    bool whole = false;
    std::vector<AppFacts> apps;
};

AppsServerComm::AppsServerComm(QObject *parent) : QObject(parent)
{
    connect(&m_refreshTimer, &QTimer::timeout, this, &AppsServerComm::updateServersAppList);
    // The first timeout comes twelve hours after construction, so an earlier catalogue needs a
    // call of load().
    m_refreshTimer.start(12h);
}

void AppsServerComm::load()
{
    const Application *application = Application::instance();
    QUrl url = Deployment::current().serverUrl("/api/hx7100apps");
    url.setQuery("client_id=" + application->deviceInfo()->clientId());
    logInfo() << "Starting to load apps list from URL: " << url;
    await(application->serverCommAgent()->get(url.toString(), true, longestCatalogue));
}

void AppsServerComm::await(QNetworkReply *reply)
{
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onAppsListReply(reply); });
}

void AppsServerComm::onAppsListReply(QNetworkReply *reply)
{
    logInfo() << "Loading apps list complete, parsing response";
    // The reply is still in use by the signal that led here and its body is read below, so it is
    // deleted only once control is back in the event loop.
    reply->deleteLater();
    // A redirect yields a new reply that takes the same path, so finishLoad is emitted only for
    // the answer at the end of the chain.
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply))
        return await(next);

    if (reply->error()) {
        logError() << "Error pulling AppsServerComm data, reply error: " << int(reply->error())
                   << "http status" << httpStatus(reply);
        emit finishLoad(reply->error());
        return;
    }
    // The parsing function gets its own body and language and is static, so it touches no member
    // while the worker runs it. The second function updates the map first, so that listeners to
    // finishLoad, such as AppsModel, find the new apps.
    m_reader.run(
        [body = reply->readAll(), language = AppFacts::language()] { return readCatalogue(body, language); },
        [this](const Catalogue &catalogue) {
            take(catalogue);
            emit finishLoad(QNetworkReply::NoError);
        });
}

AppsServerComm::Catalogue AppsServerComm::readCatalogue(const QByteArray &body, const QString &language)
{
    json::Reader reader;
    json::Value entries;
    if (!reader.parse(body, entries)) {
        logError() << "Error parsing Json request. Error is " << reader.getFormattedErrorMessages()
                   << " Request is: " << QString::fromUtf8(body.left(1000));
        return {};
    }
    // An empty array counts as unreadable, so that it does not wipe the apps already known.
    if (!entries.isArray() || entries.size() == 0) {
        complain(entries.isArray() ? "apps list. Empty response." : "apps list. Not an array..");
        return {};
    }
    // Being too long does not make a catalogue incomplete: of 1200 good entries the first 1000 are
    // taken, and whole stays true.
    if (entries.size() > mostApps)
        complain("apps list. Too long, reading its beginning..");
    Catalogue catalogue;
    catalogue.readable = catalogue.whole = true;
    // Stops after the first entry that fails: if the fourth of ten is malformed, three apps are
    // kept and whole is false.
    for (unsigned index = 0; index < std::min(entries.size(), mostApps) && catalogue.whole; ++index) {
        if (std::optional<AppFacts> facts = readEntry(entries.get(index), language))
            catalogue.apps.push_back(std::move(*facts));
        else
            catalogue.whole = false;
    }
    return catalogue;
}

void AppsServerComm::take(const Catalogue &catalogue)
{
    if (!catalogue.readable)
        return;
    m_serverApps.clear();
    for (const AppFacts &facts : catalogue.apps) {
        // An entry that yields no descriptor is skipped without making the catalogue incomplete.
        // If two entries share an id, the later one wins.
        if (const AppPointer desc = AppDesc::fromCatalogue(facts))
            m_serverApps[desc->id()] = desc;
    }
    // A partial catalogue has already replaced the old apps, but does not set the flag; a flag set
    // by an earlier whole one stays.
    if (!catalogue.whole)
        return;
    m_serverAppsReady = true;
    logDebug() << "Loading apps list done";
}

} // namespace velmo

#include "moc_appsservercomm.cpp"
