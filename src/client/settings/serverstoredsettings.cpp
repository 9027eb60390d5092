/*
 * Keeps a JSON document in memory, read and changed by dotted keys, and loads and saves it in a
 * local file behind the signals and delays of a server exchange. save() passes through onSave(),
 * startWriting() and finishedSave() to onSettingsSavedFinished(); load() ends in finishedLoad(),
 * or in a save when changes are waiting. m_mutex guards the document and the key lists, and must
 * be recursive, as methods that hold it call others that take it. m_dirtyKeys names top-level
 * members without a successful save yet, m_unwrittenKeys those not yet handed to the writer.
 */
#include "serverstoredsettings.h"

#include "settingsfile.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QFile>
#include <QJSValue>
#include <QTimer>

namespace velmo {
namespace {

/// Loads and saves end no sooner than this, as if a server had answered.
constexpr std::chrono::milliseconds answerDelay{100};

QStringList segmentsOf(const QString &key)
{
    return key.split('.', Qt::SkipEmptyParts);
}

/// QML hands its arrays and objects over as script values.
QVariant withoutScriptValue(const QVariant &value)
{
    return value.userType() == qMetaTypeId<QJSValue>() ? value.value<QJSValue>().toVariant() : value;
}

json::Value recordOf(const json::Value &list, const QString &idName, const QString &id)
{
    for (unsigned i = 0; list.isArray() && i < list.size(); ++i) {
        if (list.get(i).get(idName).asQString() == id)
            return list.get(i);
    }
    return {};
}

bool saveToLocalFile(const QString &path, const QString &type, const json::Value &document)
{
    // A store without a path lives in memory only, and its saves count as successful.
    if (path.isEmpty())
        return true;
    logInfo() << Q_FUNC_INFO << "writing" << type << "to local file" << path;
    return SettingsFile::write(path, document);
}

} // namespace

ServerStoredSettings::ServerStoredSettings(const QString &filePath, QObject *parent)
    : QObject(parent), m_filePath(filePath)
{
    // Going through signals brings a save() called on another thread to onSave() in this object's
    // thread, where its timer can run.
    connect(this, &ServerStoredSettings::doSave, this, &ServerStoredSettings::onSave);
    connect(this, &ServerStoredSettings::finishLoad, this, &ServerStoredSettings::onLoadComplete);
}

bool ServerStoredSettings::dirty() const
{
    return !dirtyKeys().isEmpty();
}

bool ServerStoredSettings::saving() const
{
    const std::lock_guard lock(m_mutex);
    return m_saving;
}

bool ServerStoredSettings::loaded() const
{
    const std::lock_guard lock(m_mutex);
    return m_loaded;
}

QStringList ServerStoredSettings::dirtyKeys() const
{
    const std::lock_guard lock(m_mutex);
    return m_dirtyKeys;
}

QVariant ServerStoredSettings::get(const QString &key, const QVariant &defaultValue) const
{
    const std::lock_guard lock(m_mutex);
    // The default is for missing keys only: before the first load the result is an invalid
    // QVariant.
    if (!m_loaded) {
        logError() << "Cannot get value from loading" << type() << key << "before it is loaded";
        return {};
    }
    if (!m_document.isObject()) {
        logError() << "Loaded" << type() << "does not have an object at the root";
        return {};
    }

    const QStringList segments = segmentsOf(key);
    if (segments.isEmpty())
        return defaultValue;
    json::Value node = m_document;
    for (const QString &segment : segments) {
        if (!node.isMember(segment))
            return defaultValue;
        node = node.get(segment);
    }
    return node.toQVariant();
}

bool ServerStoredSettings::set(const QString &key, const QVariant &value)
{
    const std::lock_guard lock(m_mutex);
    if (!m_loaded) {
        logError() << "Cannot set" << type() << "before they were properly loaded";
        return false;
    }
    const QStringList segments = segmentsOf(key);
    if (segments.isEmpty()) {
        logError() << "Cannot set" << type() << "for empty value";
        return false;
    }

    // Copies of a json::Value share their node, so a change made through holder lands in
    // m_document. Setting "network.proxy.port" in an empty document creates "network" and "proxy"
    // on the way.
    json::Value holder = m_document;
    for (const QString &segment : segments.mid(0, segments.size() - 1)) {
        if (holder.get(segment).isNull())
            holder.set(segment, json::objectValue);
        holder = holder.get(segment);
    }
    if (!holder.isObject()) {
        logError() << "cannot set value inside a non object in" << type();
        return false;
    }

    const QVariant plainValue = withoutScriptValue(value);
    // An equal value leaves the key clean, so setting it again causes no save.
    if (holder.get(segments.last()).toQVariant() == plainValue)
        return true;
    holder.set(segments.last(), plainValue);
    // Only the first segment is noted, as save() collects whole top-level members:
    // "network.proxy.port" marks "network".
    for (QStringList *keys : {&m_dirtyKeys, &m_unwrittenKeys}) {
        if (!keys->contains(segments.first()))
            keys->append(segments.first());
    }
    return true;
}

json::Value ServerStoredSettings::findRecord(const QString &key, const QString &idName,
                                             const QString &id) const
{
    return recordOf(get(key), idName, id);
}

bool ServerStoredSettings::editRecord(const QString &key, const QString &idName, const QString &id,
                                      const std::function<void(json::Value)> &change)
{
    const std::lock_guard lock(m_mutex);
    // get() gives a converted copy, so change() edits that copy through record, and set() can
    // still compare it with the document and mark the key dirty.
    const json::Value list(get(key));
    if (!list.isArray())
        logError() << qPrintable(key) << "is not an array";
    const json::Value record = recordOf(list, idName, id);
    if (!record)
        return false;
    change(record);
    return set(key, list.toQVariant());
}

bool ServerStoredSettings::save()
{
    std::unique_lock lock(m_mutex);
    logDebug() << "ServerStoredSettings::save";
    if (!dirty()) {
        lock.unlock();
        logInfo() << "Not saving" << type() << "as its not dirty";
        emit settingsSaved(true);
        return true;
    }
    // A caller during a save gets false, but the flag lets onSettingsSavedFinished() start another
    // one for changes the running save missed.
    if (m_saving) {
        logError() << "Cannot save" << type() << "as another save operation is in progress";
        m_saveAgain = true;
        return false;
    }

    m_saving = true;
    auto changes = std::make_unique<json::Value>();
    for (const QString &key : QStringList("version") + m_dirtyKeys)
        changes->set(key, m_document.get(key));
    // The lock is dropped so that slots don't run under it. The raw pointer passes ownership to
    // onSave(), which deletes it.
    lock.unlock();
    emit doSave(changes.release());
    return true;
}

void ServerStoredSettings::onSave(void *data)
{
    // The change set is what a server would be sent; the file takes the whole document.
    delete static_cast<json::Value *>(data);
    startWriting();
    QTimer::singleShot(answerDelay, this, &ServerStoredSettings::finishedSave);
}

void ServerStoredSettings::startWriting()
{
    const std::lock_guard lock(m_mutex);
    // The job gets a deep copy, so set() can go on changing the document while it is written. That
    // copy holds all changes up to now, which settles m_unwrittenKeys and m_saveAgain.
    m_writer.run([this, type = type(), document = m_document.clone()] {
        m_written = saveToLocalFile(m_filePath, type, document);
    });
    m_unwrittenKeys.clear();
    m_saveAgain = false;
}

void ServerStoredSettings::finishedSave()
{
    logInfo() << "Succesfully saved" << type() << ", now parsing response";
    // The write may outlast the delay, so its result is asked for through m_writer instead of
    // being read here.
    m_writer.run([this] { return m_written; }, [this](bool written) { onSettingsSavedFinished(written); });
}

void ServerStoredSettings::onSettingsSavedFinished(bool written)
{
    std::unique_lock lock(m_mutex);
    m_saving = false;
    // If "video" changes after "audio" went to the writer, success leaves only "video" dirty,
    // while failure makes both unwritten again.
    if (written)
        m_dirtyKeys = m_unwrittenKeys;
    else
        m_unwrittenKeys = m_dirtyKeys;
    const bool saveAgain = std::exchange(m_saveAgain, false);
    lock.unlock();

    if (written) {
        logDebug() << "Succesfully loaded (previously saved)" << type() << loggableText();
        emit settingsSaved(true);
    } else {
        emit settingsSaved(false);
        // A channel scan or a parental lock must hold even on a full disk.
        emit finishLoad(QNetworkReply::NoError);
        logError() << "failed to save settings";
    }
    if (saveAgain && !saving())
        save();
}

void ServerStoredSettings::waitForSave()
{
    std::unique_lock lock(m_mutex);
    // Changes made since the running save took its copy get a write of their own, so that a read
    // after the wait finds them. The write job doesn't take m_mutex, so finishedLoad() can wait
    // here while holding it.
    const bool unwritten = m_saving && !m_unwrittenKeys.isEmpty();
    lock.unlock();
    if (unwritten)
        startWriting();
    m_writer.waitUntilIdle();
}

bool ServerStoredSettings::load(bool force)
{
    if (saving()) {
        logError() << "Cannot load" << type() << "while saving";
        return false;
    }
    // With force the file is read even over unsaved changes; without it they are saved and memory
    // stays as the current version.
    if (!force && dirty())
        saveInsteadOfLoading();
    else
        QTimer::singleShot(answerDelay, this, [this, force] { finishedLoad(force); });
    return true;
}

void ServerStoredSettings::saveInsteadOfLoading()
{
    logInfo() << "Data is dirty, saving" << type() << "it first";
    connect(this, &ServerStoredSettings::settingsSaved, this, &ServerStoredSettings::finishedCleanDirty,
            Qt::UniqueConnection);
    if (!saving())
        save();
}

void ServerStoredSettings::finishedCleanDirty(bool ok)
{
    // Without this, each later save would end in finishLoad as well.
    disconnect(this, &ServerStoredSettings::settingsSaved, this, &ServerStoredSettings::finishedCleanDirty);
    logInfo() << "Finished saving the dirty" << type() << ". Now loading.";
    emit finishLoad(ok ? QNetworkReply::NoError : QNetworkReply::UnknownNetworkError);
}

void ServerStoredSettings::finishedLoad(bool force)
{
    // A load that falls due before onSettingsLoadFinished() has run shares its finishLoad.
    if (m_loadEnding)
        return;

    // The lock keeps another thread's set() from falling between the test and the reading.
    std::unique_lock lock(m_mutex);
    if (!force && dirty()) {
        lock.unlock();
        saveInsteadOfLoading();
        return;
    }
    readLocalFile();
    lock.unlock();

    m_loadEnding = true;
    emit finishLoad(QNetworkReply::NoError);
    QTimer::singleShot(0, this, &ServerStoredSettings::onSettingsLoadFinished);
}

void ServerStoredSettings::onSettingsLoadFinished()
{
    m_loadEnding = false;
    logDebug() << "Succesfully loaded" << type() << ":" << loggableText();
    emit finishLoad(QNetworkReply::NoError);
}

bool ServerStoredSettings::loadFromLocalFile()
{
    // Blocks until the file is read, with no delay. A damaged file gives false, yet finishLoad
    // reports no error because the former document, or an empty one, is in use.
    const bool intact = readLocalFile();
    emit finishLoad(QNetworkReply::NoError);
    return intact;
}

bool ServerStoredSettings::readLocalFile()
{
    waitForSave();

    logInfo() << Q_FUNC_INFO << "trying local file" << m_filePath;
    // A missing file counts as an empty object, so a first run loads successfully.
    QByteArray text = "{}";
    if (QFile file(m_filePath); file.exists()) {
        logInfo() << Q_FUNC_INFO << "local file exists";
        text.clear();
        if (file.open(QIODevice::ReadOnly)) {
            logInfo() << Q_FUNC_INFO << "local file opened";
            text = file.readAll();
        }
    }

    const std::lock_guard lock(m_mutex);
    const json::Value previous = m_loaded ? m_document : json::Value(json::objectValue);
    m_loaded = true;
    if (setRoot(text.constData()) && m_document.isObject())
        return true;

    FileUtils::putAside(m_filePath);
    // setRoot() may have replaced the document before it failed. The former one comes back with
    // every member marked dirty, since the next save must build the file anew.
    m_document = previous;
    m_dirtyKeys = m_unwrittenKeys = m_document.memberNames();
    return false;
}

bool ServerStoredSettings::setRoot(const char *text)
{
    json::Reader reader;
    json::Value root;
    if (!reader.parse(text, root)) {
        logError() << "Json parsing error while loading" << type() << ":"
                   << reader.getFormattedErrorMessages();
        return false;
    }

    const std::lock_guard lock(m_mutex);
    m_document = root;
    const json::Value error = root.get("error");
    if (!error.isNull())
        logError() << "Server error:" << error.get("code").asInt() << "-" << error.get("message").asQString();
    return error.isNull();
}

void ServerStoredSettings::onServerNotification(const QString &action, const QString &params)
{
    logInfo() << "server notified - " << type();
    if (action != "changed")
        return;

    json::Value parameters;
    if (!json::Reader().parse(params, parameters)) {
        logError() << "Error parsing websocket params:" << params;
        return;
    }
    const qint64 current = get("version").toLongLong();
    const qint64 announced = parameters.get("version").asInt64();
    logInfo() << "should load settings? current=" << current << "new=" << announced;
    // Any difference loads, even a lower version, and by force, so unsaved changes give way to the
    // file.
    if (current == announced)
        logInfo() << "no need to load settings, we have the most recent version";
    else
        load(true);
}

QString ServerStoredSettings::loggableText() const
{
    const std::lock_guard lock(m_mutex);
    return SettingsFile::maskedText(m_document, secretKeys());
}

} // namespace velmo

#include "moc_serverstoredsettings.cpp"
