/*
 * Decides at each tick which channel goes to the adapter, with one tune under way at a time.
 * Requests, new streams and programme changes only leave marks, which tick() turns into a channel.
 * Each channel it hands out must be followed by takeReply(), or it stays silent for good.
 */
#include "adaptertuning.h"

#include <basekit/logger.h>

#include <QCoreApplication>

#include <utility>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr auto retryPeriod = 10s;
/// A programme change this soon after a tune is that tune's doing.
constexpr auto tuneAftermath = 2s;

} // namespace

void AdapterTuning::streamChanged(int connectionId)
{
    m_state = Idle;
    if (connectionId < 1 || m_lastChannel < 0)
        return;
    logInfo() << "connection id > 0, tune to last channel" << m_lastChannel;
    // A request that already waits wins: with 7 waiting and 5 as the last channel, 7 is sent.
    m_request = m_request.value_or(m_lastChannel);
}

void AdapterTuning::programChanged(Clock::time_point now)
{
    // Before the first tune has been answered the time since it counts as zero, so changes are
    // ignored then too.
    if (m_awaitingReply || sinceLastTune(now) <= tuneAftermath)
        return;
    logInfo() << "check for eas";
    m_checkForEas = true;
}

std::optional<int> AdapterTuning::tick(Clock::time_point now)
{
    if (m_awaitingReply)
        return std::nullopt;
    if (m_request)
        m_lastChannel = *std::exchange(m_request, std::nullopt);
    else if (std::exchange(m_checkForEas, false))
        logInfo() << "check for EAS, tune to" << m_lastChannel;
    else if (m_state != Idle && sinceLastTune(now) > retryPeriod)
        logInfo() << "EAS or services not available, tune to" << m_lastChannel;
    else
        return std::nullopt;
    // With no channel chosen yet nothing is sent, so no reply may be awaited either.
    m_awaitingReply = m_lastChannel >= 0;
    return m_awaitingReply ? std::optional(m_lastChannel) : std::nullopt;
}

QString AdapterTuning::takeReply(const TuneReply &reply, Clock::time_point now)
{
    m_awaitingReply = false;
    if (reply.outcome == TuneReply::NoDevice)
        return QCoreApplication::translate("velmo::Edta", "EDTA device not registered");
    // Set when the reply comes, not when the tune is sent. Without a device it stays, so a retry
    // that was due is due again at the next tick.
    m_lastTune = now;
    if (reply.outcome == TuneReply::Failed)
        return QCoreApplication::translate("velmo::Edta", "Tune Error");

    // 500 and unknown codes leave the state alone, so the retries of an alert go on.
    switch (reply.status) {
    case 200:
        m_state = Idle;
        return {};
    case 201:
        m_state = Idle;
        return reply.reasonPhrase;
    case 203:
        m_state = NoServices;
        return reply.reasonPhrase;
    case 500:
        return QCoreApplication::translate("velmo::Edta", "Failed to tune to requested channel");
    case 503:
        m_state = Alert;
        return {};
    case 601:
        m_state = Idle;
        return QCoreApplication::translate("velmo::Edta",
                                           "Requested channel missing, tuned to next available channel");
    default:
        return QString("Unknown (%1) Tune Error").arg(reply.status);
    }
}

} // namespace velmo
