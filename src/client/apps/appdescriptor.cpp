/*
 * Turns what is known of an app into an AppDesc, from the server's catalogue, from a descriptor
 * file or from the program itself. The facts are collected in an AppFacts first; then
 * fromCatalogue() and fromFile() both go through withFolder(), which refuses ids and versions
 * unfit for paths before it derives the app's folder, thumb and repository. builtIn() bypasses
 * that, so such an app has no folder. Settings, folders and textures come from
 * Application::instance(), which must exist by then.
 */
#include "appdescriptor.h"

#include "application.h"
#include "runinfo.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>
#include <kvtree/json.h>
#include <texturefile/texturepackfilereader.h>

#include <QDir>
#include <QDomDocument>
#include <QLocale>
#include <QRegularExpression>
#include <QUrl>

namespace velmo {

namespace {

// Contains the name under which Application::loadQml() registers the provider.
const QString textureScheme = "image://texture/";

/// Short enough that id and version together still make a file's name.
bool fitsInFileName(const QString &text)
{
    static const QRegularExpression unfit("[/\\x00-\\x1f]");
    // Counted in UTF-8 bytes, as Linux file systems do: a zip's name comes to 120 + 1 + 120 + 4 =
    // 245 at most, within the usual limit of 255.
    return text.toUtf8().size() <= 120 && !text.contains(unfit);
}

/// The element "app"; null for a file that has none.
QDomElement readRoot(QFile &file)
{
    QDomDocument document;
    QString message;
    int line = 0;
    int column = 0;
    // Checks the file too, because appIdFromDesc() passes it on without looking whether it opened.
    if (!file.isOpen() || !document.setContent(&file, false, &message, &line, &column)) {
        logError() << "Cannot load descriptor file for app" << file.fileName() << message << line << column;
        return {};
    }
    if (document.documentElement().tagName() != "app") {
        logError() << "Invalid descriptor file for app";
        return {};
    }
    return document.documentElement();
}

/// A developer's folder still has what the catalogue says of any other app.
void readUnpacked(const QDir &folder, AppFacts &facts)
{
    QFile file(folder.filePath("listing.json"));
    json::Value listing;
    if (file.open(QIODevice::ReadOnly) && !json::Reader().parse(file.readAll(), listing))
        logError() << "Cannot read" << file.fileName();
    if (listing.isObject())
        facts.readListing(listing, AppFacts::language());
    // Sorted by name, so splash.png wins over splash.jpg.
    if (const QStringList pictures = folder.entryList({"splash.*"}, QDir::Files); !pictures.isEmpty())
        facts.splash = QUrl::fromLocalFile(folder.filePath(pictures.last())).toString();
}

bool readText(const QDomElement &root, const char *name, QString &text)
{
    // A missing element and an empty one both give an empty text here, so neither passes.
    text = root.firstChildElement(name).firstChild().nodeValue();
    if (text.isEmpty())
        logError() << "Invalid descriptor file for app: missing" << name;
    return !text.isEmpty();
}

} // namespace

void AppFacts::readListing(const json::Value &listing, const QString &language)
{
    const json::Value translation = listing.get("translations").get(language);
    // Chosen for each key: with a French name but no French description, the name is French and
    // the description the listing's own.
    const auto translated = [&](const char *key) {
        return (translation.isMember(key) ? translation : listing).get(key).asQString();
    };
    // An empty name keeps what was there, such as the id from fromFile(); the descriptions are
    // replaced even by nothing.
    if (const QString listed = translated("name"); !listed.isEmpty())
        name = listed;
    description = translated("description");
    shortDescription = translated("short_description");
    author = listing.get("author").asQString();
    featured = listing.get("featured").asBool();
    sortOrder = listing.get("sort_order").asInt();
    stopMedia = listing.get("stop_media").asBool();
    options = listing.get("options").toQVariant().toMap();
}

QString AppFacts::language()
{
    return QLocale(Application::instance()->localSettings()->language()).name().left(2);
}

AppDesc::AppDesc(AppFacts facts, bool localMode) : m_facts(std::move(facts)), m_localMode(localMode) {}

AppPointer AppDesc::fromCatalogue(AppFacts facts)
{
    if (!facts.hasSplash)
        facts.splash.clear();
    return withFolder(std::move(facts), false);
}

AppPointer AppDesc::fromFile(const QString &descriptorPath, bool networkApp, bool localMode)
{
    QFile file(descriptorPath);
    if (!file.open(QIODevice::ReadOnly)) {
        logError() << "Cannot open descriptor file";
        return {};
    }
    const QDomElement root = readRoot(file);
    AppFacts facts;
    if (root.isNull() || !readText(root, "id", facts.id) || !readText(root, "version", facts.version) ||
        !readText(root, "type", facts.type))
        return {};
    // Set before the folder's listing is read, which may replace name, description and stopMedia.
    facts.name = facts.description = facts.id;
    facts.networkApp = networkApp;
    facts.stopMedia = true;
    if (localMode)
        readUnpacked(QFileInfo(descriptorPath).dir(), facts);
    return withFolder(std::move(facts), localMode);
}

AppPointer AppDesc::builtIn(AppFacts facts)
{
    facts.type = "static";
    // Without withFolder() the id goes unchecked and the thumb stays as given, while localPath()
    // and repository() are empty.
    return AppPointer(new AppDesc(std::move(facts), true));
}

AppPointer AppDesc::withFolder(AppFacts facts, bool localMode)
{
    if (!isValidId(facts.id) || !fitsInFileName(facts.version)) {
        logError() << "Skipping the app" << facts.id << "in version" << facts.version
                   << "since no folder or file may be named so";
        return {};
    }
    AppPointer desc(new AppDesc(std::move(facts), localMode));
    desc->initStaticMembersLast();
    return desc;
}

void AppDesc::initStaticMembersLast()
{
    const Application *application = Application::instance();
    m_facts.thumb = QString("apps/thumbs/app-%1.png").arg(id());
    // The reader is null until loadQml() has made it. The thumb then stays a plain path, as it
    // does when the pack lacks the picture.
    if (const auto *textures = application->texturePackFileReader();
        textures && textures->find(m_facts.thumb))
        m_facts.thumb.prepend(textureScheme);
    // Settled here: a later change of serverHost() reaches only descriptors made after it.
    m_repository = QString("http://%1/api/v2/apps").arg(application->localSettings()->serverHost());
    m_localPath = targetPath();
    // A developer's app without a splash picture gets the logo for both, so this has to follow the
    // choice of the thumb above.
    if (m_localMode && m_facts.splash.isEmpty())
        m_facts.splash = m_facts.thumb = textureScheme + "ftu/velmo-logo-boot.png";
    // A new descriptor counts as just run until setLastRunTime() says otherwise.
    m_lastRunTime = WallClock::now();
}

QString AppDesc::appIdFromDesc(const QString &descriptorPath)
{
    QFile file(descriptorPath);
    file.open(QIODevice::ReadOnly);
    QString id;
    if (const QDomElement root = readRoot(file); !root.isNull())
        readText(root, "id", id);
    return id;
}

bool AppDesc::isValidId(const QString &id)
{
    // Refusing a leading dot rules out "." and "..", which would lead to other folders. Just the
    // part before the first dot is compared with RunInfo::fileName, so an ending makes no
    // difference.
    return !id.isEmpty() && fitsInFileName(id) && !id.startsWith('.') &&
           id.section('.', 0, 0) != RunInfo::fileName;
}

// Each name must be that of a property, as data() reads the value by it.
QHash<int, QByteArray> AppDesc::roleNames()
{
    return {{AppId, "appId"},
            {Description, "description"},
            {ShortDescription, "shortDescription"},
            {Name, "name"},
            {Thumb, "thumb"},
            {Version, "version"},
            {NetworkApp, "networkApp"}};
}

QVariant AppDesc::data(int role) const
{
    static const QHash<int, QByteArray> names = roleNames();
    return names.contains(role) ? property(names[role]) : QVariant();
}

QString AppDesc::targetPath() const
{
    // No separator is added, so applicationsDirectory() has to end in a slash.
    return Application::instance()->applicationsDirectory() + id();
}

QString AppDesc::sigUrl(const QString &version) const
{
    const QString query = version.isEmpty() ? QString() : "?version=" + version;
    // For id clock and version 1.2 the result ends in clock/signature?version=1.2; without a
    // version the query is left out.
    return QUrl(m_repository + '/' + id() + "/signature" + query).toString();
}

} // namespace velmo

#include "moc_appdescriptor.cpp"
