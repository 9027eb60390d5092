/*
 * Keeps a list of the living models and speaks for all of them. A websocket notice with a higher
 * version becomes serverNotifiedRecordingsChanged(), which each model has tied to its loadData().
 * In return, the models' start and finish signals lead to a fresh count of those still loading,
 * and newData() goes out when a finish brings it to zero. The models register in their constructor
 * and leave in their destructor; they are not owned here.
 */
#include "recordingsservercomm.h"

#include "maker/serverws.h"
#include "recordingsmodel.h"

#include <basekit/logger.h>

namespace velmo {

RecordingsServerComm::RecordingsServerComm(ServerWS *ws, QObject *parent) : QObject(parent)
{
    connect(ws, &ServerWS::recordingMessage, this, &RecordingsServerComm::onServerNotification);
}

void RecordingsServerComm::registerRecordingsModel(RecordingsModel *model)
{
    m_models.append(model);
    connect(model, &RecordingsModel::loadDataStart, this, &RecordingsServerComm::onModelLoadDataStart);
    connect(model, &RecordingsModel::loadDataFinish, this, &RecordingsServerComm::onModelLoadDataFinish);
}

void RecordingsServerComm::unregisterRecordingsModel(RecordingsModel *model)
{
    m_models.removeOne(model);
    model->disconnect(this);
}

RecordingItem RecordingsServerComm::findByRecordingId(const QString &recordingId) const
{
    for (const RecordingsModel *model : m_models) {
        RecordingItem found = model->findByRecordingId(recordingId);
        // A model answers a miss with an empty item, so the id tells a hit from a miss.
        if (!found.fields().recordingId.isEmpty())
            return found;
    }
    return RecordingItem();
}

QObject *RecordingsServerComm::findByRecordingId_NEW(const QString &recordingId) const
{
    // An unknown id gives an empty item, not null.
    return new RecordingItem(findByRecordingId(recordingId));
}

void RecordingsServerComm::load()
{
    setStatus(0);
    emit finishLoad(QNetworkReply::NoError);
}

void RecordingsServerComm::reload()
{
    logInfo() << "Reloading all recordings models";
    // A copy is walked, so a model that registers meanwhile doesn't disturb the loop.
    for (RecordingsModel *model : QList(m_models))
        model->loadData();
    logInfo() << "Waiting for" << loadingCount() << "models to load";
}

void RecordingsServerComm::onServerNotification(const QString &action, const QString &params)
{
    if (action != "recordings:updated" && action != "favorite_shows:updated")
        return;
    logDebug() << "Server notified: " << action;

    json::Value root;
    if (!json::Reader().parse(params, root)) {
        logError() << "Error parsing websocket params:" << params;
        return;
    }
    const double version = root.get("recordings_version").asDouble();
    // 18 digits show a large version in full, where the default of 6 would round 1234567 to
    // 1.23457e+06.
    const QString current = QString::number(m_version, 'g', 18),
                  announced = QString::number(version, 'g', 18);
    logDebug() << "check to load recordings. current=" << current << "new=" << announced;
    // With version 5 held, 5 and 4 are ignored and 6 loads.
    if (version <= m_version) {
        logDebug() << "no need to load recordings. current=" << current << "new=" << announced;
        return;
    }
    m_version = version;
    emit serverNotifiedRecordingsChanged();
}

int RecordingsServerComm::loadingCount() const
{
    return int(std::count_if(m_models.begin(), m_models.end(), std::mem_fn(&RecordingsModel::isLoading)));
}

void RecordingsServerComm::onModelLoadDataStart()
{
    logInfo() << "One recordings model loading. there are" << loadingCount() << "in process";
}

void RecordingsServerComm::onModelLoadDataFinish(bool success)
{
    logInfo() << "One recordings model loaded success=" << success << "there are" << loadingCount()
              << "more to load";
    // Failed loads count as finished too. Of three lists loading, the third to end sends
    // newData().
    if (loadingCount() == 0)
        emit newData();
}

void RecordingsServerComm::setStatus(int status)
{
    if (std::exchange(m_status, status) != status)
        emit statusChanged();
}

} // namespace velmo

#include "moc_recordingsservercomm.cpp"
