/*
 * Links live TV with the server in both directions: tuner and recording reports go out as
 * statistics and API posts, and server messages come in as tune and record requests. The
 * constructor wires the signals that drive this. A separate path waits for the reply about the
 * tuners' last state, follows redirects and restores channels and recordings from it. When that
 * reply is unusable, a default channel is tuned instead.
 */
#include "livetvactions.h"

#include "application.h"
#include "channels/livetvchannelsdata.h"
#include "livetv.h"
#include "maker/servercomm.h"
#include "maker/serverws.h"
#include "maker/statsmanager.h"
#include "recordings/recordingsapi.h"
#include "settings/localsettings.h"
#include "tuner/tvtuner.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>
#include <kvtree/json.h>

#include <QNetworkReply>

namespace velmo {

namespace {

constexpr int builtInTuners[] = {0, 1};
constexpr int adapterTuner = 2;

std::optional<json::Value> parseMessage(const QString &params)
{
    json::Value root;
    if (json::Reader().parse(params, root))
        return root;
    logError() << "Error parsing websocket message:" << params;
    return std::nullopt;
}

} // namespace

LiveTvActions::LiveTvActions(LiveTV *liveTv) : m_liveTv(liveTv)
{
    const ServerWS *server = Application::instance()->serverWebSocket();
    connect(liveTv, &LiveTV::reportTunerState, this, &LiveTvActions::onTunerState);
    connect(liveTv, &LiveTV::reportEndRecording, this, &LiveTvActions::onEndRecording);
    connect(server, &ServerWS::livetvMessage, this, &LiveTvActions::onServerLiveTV);
    connect(server, &ServerWS::recordingMessage, this, &LiveTvActions::onServerRecording);
}

void LiveTvActions::onTunerState(int tunerId, uint freq, bool lock)
{
    // The adapter has no number of its own in the statistics: tuner 2 is reported as "0", just
    // like the first built-in one, while 1 stays "1".
    const QVariantMap properties = {
        {"tuner_id", QString::number(tunerId == adapterTuner ? 0 : tunerId)},
        {"frequency", QString::number(freq)},
        {"device_screen", lock ? "1" : "0"},
    };
    Application::instance()->statsManager()->reportEvent("Tuners Status", properties);
}

void LiveTvActions::onEndRecording(const QString &recordingId, int endTime)
{
    // An end time of 0 deletes the recording on the server. Any other value just moves its end to
    // now; the value itself isn't sent.
    if (endTime == 0)
        RecordingsApi::post(RecordingsApi::addressOf("delete"),
                            json::Value::object({{"recording_ids", recordingId}}));
    else
        RecordingsApi::post(RecordingsApi::addressOf(recordingId), json::Value::object({{"end", "now"}}));
}

void LiveTvActions::onServerLiveTV(const QString &action, const QString &params)
{
    // Actions other than "tune" end here unparsed and without a log entry.
    const std::optional<json::Value> message = action == "tune" ? parseMessage(params) : std::nullopt;
    if (!message)
        return;
    TuneRequest request{message->get("virtual_channel_id").asQString(),
                        message->get("tuner").asQString().toInt()};
    request.external = true;
    logInfo() << "Got tune request:" << request.tunerId << "virtual channel id:" << request.virtualChannelId
              << "play:" << request.play;
    m_liveTv->pushTunerRequest(request);
}

void LiveTvActions::onServerRecording(const QString &action, const QString &params)
{
    // Both built-in tuners must exist before the action is looked at, because the cancel loop and
    // record() use the result of getTuner() unchecked.
    for (const int id : builtInTuners) {
        if (!m_liveTv->getTuner(id)) {
            logError() << "invalid tuner" << id;
            return;
        }
    }
    if (action == "recordings:record") {
        if (const auto message = parseMessage(params))
            record(*message);
    } else if (action == "recordings:cancel" || action == "recordings:stop") {
        if (const auto message = parseMessage(params)) {
            // No tuner number is read from the message, so both tuners get the recording's id.
            for (const int id : builtInTuners)
                m_liveTv->getTuner(id)->cancelRecording(message->get("recording_id").asQString());
        }
    }
}

// A programme that has already begun is still accepted while its end lies ahead: with start 100
// and end 400 it passes at clock 250 and is dropped at 400. Text that isn't a number becomes 0,
// and an end of 0 fails one of the first two checks whatever the start is.
void LiveTvActions::record(const json::Value &params)
{
    const auto text = [&](const char *key) { return params.get(key).asQString(); };
    const RecordRequest request{text("recording_id"), text("virtual_channel_id"), text("tuner").toInt(),
                                text("start").toUInt(), text("end").toUInt()};
    if (request.end < request.start)
        logError() << "start time is later that end time. Ignoring";
    else if (WallClock::secsSinceEpoch() >= request.end)
        logError() << "program start time has passed. Ignoring";
    else if (request.tunerId != 0 && request.tunerId != 1)
        logError() << "invalid tuner id" << request.tunerId;
    else
        m_liveTv->getTuner(request.tunerId)->setRecordRequest(request);
}

void LiveTvActions::awaitTunersStatus(QNetworkReply *reply)
{
    // With this object as context, the connection goes away if it is destroyed before the reply
    // finishes.
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onServerTunersUpdateReply(reply); });
}

void LiveTvActions::onServerTunersUpdateReply(QNetworkReply *reply)
{
    // The reply is still emitting its signal and is read further down, so its deletion has to wait
    // for the event loop.
    reply->deleteLater();
    if (QNetworkReply *redirected = ServerComm::handleGetRedirect(reply))
        awaitTunersStatus(redirected);
    else if (restoreTuners(*reply))
        logDebug() << "Loading tuners status done";
    else
        tuneDefaults();
}

// False makes the caller tune the defaults. That also happens when entry "0" was restored and
// entry "1" then turns out not to be an object: the default requests follow the restored one.
bool LiveTvActions::restoreTuners(QNetworkReply &reply)
{
    if (reply.error() != QNetworkReply::NoError) {
        logError() << "Error pulling tuners status data, reply error: " << int(reply.error()) << "http status"
                   << reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        return false;
    }
    const QByteArray body = reply.readAll();
    json::Reader reader;
    json::Value tuners;
    if (!reader.parse(body, tuners)) {
        logError() << "Error parsing Json request. Error is " << reader.getFormattedErrorMessages()
                   << " Request is: " << body;
        return false;
    }
    if (!tuners.isObject()) {
        logError() << "Error tuners status. Not an array...";
        return false;
    }

    // The tuner watched last counts as the shown one, and a tie goes to 0. With 100 for "0" and
    // 200 for "1", shownId is 1.
    const auto watchedAt = [&](const char *id) { return tuners.get(id).get("watched_at").asInt64(); };
    const int shownId = watchedAt("0") < watchedAt("1") ? 1 : 0;
    for (const int id : builtInTuners) {
        const json::Value status = tuners.get(QString::number(id));
        if (!status.isObject()) {
            logError() << "tuner" << id << "is not an object";
            return false;
        }
        restoreTuner(id, status, shownId);
        if (m_liveTv->isConfiguredToEdta())
            break;
    }
    return true;
}

void LiveTvActions::restoreTuner(int id, const json::Value &status, int shownId)
{
    TVTuner *tuner = m_liveTv->getTuner(id);
    if (!tuner) {
        logError() << "invalid tuner for tuner" << id;
        return;
    }
    const QString channel = status.get("virtual_channel_id").asQString();
    logInfo() << "tuner" << id << "was on" << channel << status.get("channel_id").asQString();
    m_liveTv->pushTunerRequest({channel, m_liveTv->isConfiguredToEdta() ? adapterTuner : id, id == shownId});
    if (shownId == 1)
        m_liveTv->setPreviousVirtualChannel(channel);

    const QString recordingId = status.get("recording_id").asQString();
    if (!recordingId.isEmpty()) {
        // The recording resumes from the present moment and keeps the end that the server gave.
        tuner->setRecordRequest({recordingId, channel, id, uint(WallClock::secsSinceEpoch()),
                                 status.get("should_be_until").asUInt()});
    }
}

void LiveTvActions::tuneDefaults()
{
    logWarning() << "error loading tuners status from servers, setting defaults";
    const QString last = Application::instance()->localSettings()->getLastChannel();
    const auto channels = Application::instance()->liveTVChannels()->getChannelsList();
    // The first channel in the list stands in only when none was saved. With neither, the text
    // stays empty and nothing is tuned.
    const QString channel = last.isEmpty() && !channels.isEmpty() ? channels.first()->virtualId() : last;
    if (channel.isEmpty()) {
        logError() << "virtual channel data is empty. Last saved:" << last << "channel list size"
                   << channels.size();
    } else if (m_liveTv->isConfiguredToEdta()) {
        m_liveTv->pushTunerRequest({channel, adapterTuner, true});
    } else {
        const TVTuner *playing = m_liveTv->getPlayingTuner();
        // Both tuners get the same channel, but just one is asked to play: the one playing now, or
        // 0 when there is none.
        for (const int id : builtInTuners)
            m_liveTv->pushTunerRequest({channel, id, id == (playing ? playing->getID() : 0)});
    }
}

} // namespace velmo

#include "moc_livetvactions.cpp"
