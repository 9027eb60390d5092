/*
 * Brings a new guide into the database and tells the models about it. An image is written to a
 * file and swapped in on a worker thread; the result comes back to onFutureStoreFinished(), which
 * empties the item cache and emits the signals. A "changed" message from the server merely repeats
 * finishLoad, as nothing is fetched.
 */
#include "livetvservercomm.h"

#include "application.h"
#include "livetvdatabase.h"
#include "livetvprogramitemfactory.h"
#include "maker/serverws.h"
#include "settings/localsettings.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

namespace velmo {

LiveTvServerComm::LiveTvServerComm(ServerWS *ws, QObject *parent)
    : QObject(parent), m_database(LiveTvDatabase::instance())
{
    connect(ws, &ServerWS::epgMessage, this, &LiveTvServerComm::onServerNotification);
}

void LiveTvServerComm::load()
{
    QTimer::singleShot(100, this, &LiveTvServerComm::onProgramsInfoReply);
}

bool LiveTvServerComm::onProgramsInfoReply()
{
    logInfo() << "on programs info reply with no network";
    emit finishLoad(QNetworkReply::NoError);
    return true;
}

void LiveTvServerComm::onServerNotification(const QString &action, const QString &)
{
    logInfo() << "Server notified - loading epg";
    if (action == "changed")
        load();
}

void LiveTvServerComm::store(const QByteArray &image, const QDateTime &lastModified)
{
    m_storer.run([=] { return storeProgramsListing(m_database, image, lastModified); },
                 [this](bool stored) { onFutureStoreFinished(stored); });
}

bool LiveTvServerComm::storeProgramsListing(LiveTvDatabase *database, const QByteArray &image,
                                            const QDateTime &lastModified)
{
    // Every call writes the same newepg.sqlite, so a second one must wait until the first has been
    // taken over.
    static std::mutex oneAtATime;
    const std::lock_guard lock(oneAtATime);
    if (image.isEmpty()) {
        logError() << "ERROR: data is NULL";
        return false;
    }
    logInfo() << "Got new EPG. Size (bytes) =" << image.size();

    const QString path = Application::instance()->userDirectory() + "/newepg.sqlite";
    if (!FileUtils::writeAtomically(path, image)) {
        logError() << "ERROR: cannot open file" << path;
        return false;
    }
    logInfo() << "Successfully stored EPG in temporary database" << path;
    if (!database->newDatabse(path))
        return false;

    LocalSettings *settings = Application::instance()->localSettings();
    // Saved only after the swap has worked, so a failed one leaves the old date beside the old
    // guide.
    settings->setEpgLastModified(lastModified);
    settings->save();
    logInfo() << "Successfully stored new epg.";
    return true;
}

void LiveTvServerComm::onFutureStoreFinished(bool stored)
{
    if (!stored)
        return setStatus(StoreFailed);
    // Must come before newData: models that reload on it would otherwise get items made from the
    // replaced guide.
    LiveTvProgramItemFactory::clear();
    setStatus(Ready);
    emit finishLoad(QNetworkReply::NoError);
    emit newData();
}

void LiveTvServerComm::setStatus(int status)
{
    if (std::exchange(m_status, status) != status)
        emit statusChanged();
}

QDateTime LiveTvServerComm::durationToDateTime(const QString &text)
{
    // Reads a point in time, not a length; other text gives an invalid QDateTime.
    return QDateTime::fromString(text, Qt::ISODate);
}

} // namespace velmo

#include "moc_livetvservercomm.cpp"
