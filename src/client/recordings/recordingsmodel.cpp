/*
 * Takes a listing from a network reply to the rows of a view. awaitListing() follows a reply
 * through its redirects, storeRecordingsListing() has the text parsed off the GUI thread, and
 * obtainData() swaps the rows inside a model reset. In between, the parsed listing waits in
 * m_incoming and is used up once. A failed reply or unreadable text leaves the old rows in place,
 * and either way finishLoading() closes the load, which RecordingsServerComm counts.
 */
#include "recordingsmodel.h"

#include "application.h"
#include "maker/servercomm.h"
#include "recordingshowitem.h"
#include "recordingsservercomm.h"

#include <basekit/logger.h>
#include <basekit/qobjecthelper.h>

namespace velmo {

RecordingsModel::RecordingsModel(Rows rows, RecordingsModelSort sortType, QObject *parent)
    : QAbstractListModel(parent), m_rows(rows), m_sortType(sortType)
{
    RecordingsServerComm *server = Application::instance()->recordingsServerComm();
    server->registerRecordingsModel(this);
    connect(server, &RecordingsServerComm::serverNotifiedRecordingsChanged, this, &RecordingsModel::loadData);
}

RecordingsModel::~RecordingsModel()
{
    // The server keeps plain pointers to its models, so this one must leave its list before it is
    // gone.
    Application::instance()->recordingsServerComm()->unregisterRecordingsModel(this);
    qDeleteAll(m_items);
}

QVariant RecordingsModel::data(const QModelIndex &index, int role) const
{
    // value() gives null for a row out of range, which ends as an invalid QVariant below.
    const QObject *item = m_items.value(index.row());
    if (const auto *show = qobject_cast<const RecordingShowItem *>(item))
        return show->data(role);
    return item ? static_cast<const RecordingItem *>(item)->data(role) : QVariant();
}

QHash<int, QByteArray> RecordingsModel::roleNames() const
{
    return m_rows == Rows::Shows ? RecordingShowItem::roleNames() : RecordingItem::roleNames();
}

QVariant RecordingsModel::get(int index) const
{
    // Without rows the upper bound below would be -1, under the lower one. With three rows, index
    // 7 gives row 2 and -1 gives row 0.
    if (m_items.isEmpty())
        return {};
    return QObjectHelper::qobject2qvariant(m_items[qBound(0, index, count() - 1)]);
}

QList<RecordingItem *> RecordingsModel::recordings() const
{
    QList<RecordingItem *> recordings;
    for (QObject *item : m_items) {
        if (auto *recording = qobject_cast<RecordingItem *>(item))
            recordings.append(recording);
    }
    return recordings;
}

RecordingItem RecordingsModel::findByRecordingId(const QString &recordingId) const
{
    for (const RecordingItem *recording : recordings()) {
        if (recording->fields().recordingId == recordingId)
            return *recording;
    }
    return RecordingItem();
}

bool RecordingsModel::loadData()
{
    logInfo() << "no need to load data";
    return true;
}

void RecordingsModel::awaitListing(QNetworkReply *reply)
{
    reply->setParent(this);
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onRecordingsInfoReply(reply); });
    // A redirect comes through here again while m_loading is set, so loadDataStart() goes out once
    // per load.
    if (!std::exchange(m_loading, true))
        emit loadDataStart();
}

void RecordingsModel::onRecordingsInfoReply(QNetworkReply *reply)
{
    const int httpStatus = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    logInfo() << "Got recordings reply for" << reply->url() << "server with HTTP code:" << httpStatus;
    // The deletion waits for the event loop, so the reply can still be read below.
    reply->deleteLater();

    // A redirect can also come with NoError, so it is looked for before the body is read.
    if (QNetworkReply *redirected = ServerComm::handleGetRedirect(reply)) {
        logDebug() << "redirecting..";
        awaitListing(redirected);
    } else if (reply->error() == QNetworkReply::NoError) {
        storeRecordingsListing(reply->readAll());
    } else {
        logError() << "Error pulling recordings data, reply error: " << int(reply->error()) << "http status"
                   << httpStatus;
        finishLoading(false);
    }
}

void RecordingsModel::storeRecordingsListing(const QByteArray &text)
{
    // parse() is static and the text is captured by value, so the work on the other thread touches
    // no member.
    m_parser.run([text] { return parse(text); },
                 [this](std::optional<Listing> listing) {
                     m_incoming = std::move(listing);
                     if (m_incoming)
                         obtainData();
                     else
                         finishLoading(false);
                 });
}

std::optional<RecordingsModel::Listing> RecordingsModel::parse(const QByteArray &text)
{
    json::Reader reader;
    json::Value root;
    if (text.isNull()) {
        logError() << "ERROR: data is NULL";
    } else if (!reader.parse(text, root)) {
        logError() << "Error parsing JSON. Error is " << reader.getFormattedErrorMessages()
                   << " Request is: " << text;
    } else if (const json::Value error = root.get("error"); !error.isNull()) {
        logError() << "Server error:" << error.get("code").asInt() << "-" << error.get("message").asQString();
    } else if (!root.isArray()) {
        logError() << "RecordingsServerComm::onProgramInfoReply(): Error parsing recordings. Not an array..";
    } else {
        logInfo() << "Got recordings items count:" << root.size();
        Listing records;
        for (unsigned i = 0; i < root.size(); ++i) {
            if (root.get(i).isObject())
                records.push_back(root.get(i));
            else
                logError() << "Error parsing recording. Not an object..";
        }
        // An empty array gives an empty listing, which clears the rows; nullopt leaves them alone.
        return records;
    }
    return std::nullopt;
}

QObject *RecordingsModel::itemOf(const json::Value &record) const
{
    if (m_rows == Rows::Shows)
        return new RecordingShowItem(RecordingShowItem::fromJson(record));
    return new RecordingItem(RecordingItem::fromJson(record));
}

bool RecordingsModel::obtainData()
{
    const std::optional<Listing> listing = std::exchange(m_incoming, std::nullopt);
    if (!listing)
        return loadData();

    beginResetModel();
    // m_items is emptied before the old items are deleted, so it never holds dead pointers.
    qDeleteAll(std::exchange(m_items, {}));
    for (const json::Value &record : *listing) {
        // Records a, b, c become rows c, b, a in descending direction. The sort type plays no part
        // here.
        if (m_direction == RecordingsModelDirectionAsc)
            m_items.append(itemOf(record));
        else if (m_direction == RecordingsModelDirectionDesc)
            m_items.prepend(itemOf(record));
    }
    postObtainDataHook();
    endResetModel();

    finishLoading(true);
    emit countChanged();
    logInfo() << "Successfully loaded recordings";
    return true;
}

void RecordingsModel::finishLoading(bool success)
{
    // Cleared before the signal: RecordingsServerComm counts the loading models in its slot and
    // must no longer find this one.
    m_loading = false;
    emit loadDataFinish(success);
}

} // namespace velmo

#include "moc_recordingsmodel.cpp"
