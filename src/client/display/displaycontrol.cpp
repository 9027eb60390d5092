/*
 * Sends display commands to `server` and keeps a copy of the display's state. Public calls only
 * put requests into the worker's queue; the worker's tasks ask `server` and store the outcome
 * under the mutex. Two states are kept: the one last read, and the expected one, which a mode
 * change updates at once. Requests marked as lasting are remembered by their action, so that
 * restore() can queue them again.
 */
#include "displaycontrol.h"

#include "designframe.h"
#include "nexusserver.h"

#include <basekit/logger.h>

#include <QRect>

#include <optional>
#include <tuple>
#include <utility>

namespace velmo {

namespace {

/// What `server` calls the resolutions and the 3D modes, by their numbers.
const QStringList resolutionNames{"720p", "1080p", "480p"};
const QStringList mode3dNames{"2d", "lr", "ou", "full"};

/// Stands in the queue for the five questions that make up the state.
const QString stateQuestions = "state";

// Tells two failures apart: a null reply means that `server` did not answer, and a reply without
// success means that it refused.
struct Answer {
    bool success;
    json::Value reply;

    bool arrived() const { return !reply.isNull(); }
};

Answer ask(const QString &action, QVariantMap parameters = {})
{
    parameters.insert("action", action);
    json::Value reply;
    const bool success = NexusServer::requestFromServer(QVariant(parameters), reply);
    return {success, reply};
}

/// The numbers of the names that an answer lists, from the lowest on.
std::optional<QVariantList> numbersIn(const Answer &answer, const char *member, const QStringList &names,
                                      int lowest)
{
    if (!answer.success)
        return {};
    const json::Value list = answer.reply.get(member);
    if (!list.isArray()) {
        logError() << member << "is not an array";
        return {};
    }
    QVariantList numbers;
    // indexOf() gives -1 for an unknown name, which is below any `lowest` in use, so such names
    // are skipped.
    for (unsigned i = 0; i < list.size(); ++i)
        if (const int number = names.indexOf(list.get(i).asQString()); number >= lowest)
            numbers << number;
    return numbers;
}

/// Nothing when `server` does not answer.
std::optional<DisplayState> askForState()
{
    // This first question also decides whether `server` can be reached. If a later one fails, its
    // field just keeps the default.
    const Answer resolution = ask("get_current_resolution");
    if (!resolution.arrived())
        return {};

    DisplayState state;
    if (resolution.success && resolution.reply.get("resolution").isIntegral())
        state.resolution = resolution.reply.get("resolution").asInt();
    // An unknown mode gives -1, which qMax turns into 0, "2d".
    if (const Answer mode = ask("get_current_3d_mode"); mode.success)
        state.mode3d = qMax(0, mode3dNames.indexOf(mode.reply.get("mode").asQString()));
    if (const auto resolutions = numbersIn(ask("get_resolutions"), "resolutions", resolutionNames, 0))
        state.supportedResolutions = *resolutions;
    // Starting from 1 leaves out "2d", which is then added in any case and at the end: "2d", "lr"
    // and "ou" add 1, 2 and 0.
    if (const auto modes = numbersIn(ask("get_3d_modes"), "modes", mode3dNames, 1))
        state.supported3dModes << *modes << 0;
    if (const Answer television = ask("get_television"); television.success)
        state.televisionOn = television.reply.get("on").asBool();
    return state;
}

} // namespace

// fetchState() relies on this to notice changes. A field missing from the tie could change without
// a stateChanged().
bool DisplayState::operator==(const DisplayState &other) const
{
    const auto members = [](const DisplayState &state) {
        return std::tie(state.resolution, state.mode3d, state.supportedResolutions, state.supported3dModes,
                        state.televisionOn);
    };
    return members(*this) == members(other);
}

DisplayControl::~DisplayControl()
{
    // The queued tasks use this object, so those that have not begun must not run any more.
    m_worker.dropWaiting();
}

DisplayState DisplayControl::state() const
{
    const std::lock_guard lock(m_mutex);
    return m_state;
}

DisplayState DisplayControl::expectedState() const
{
    const std::lock_guard lock(m_mutex);
    return m_expectedState;
}

void DisplayControl::readState()
{
    send({stateQuestions, {}});
}

void DisplayControl::restore()
{
    // The mutex is held for the whole loop, so requests go directly to enqueue(); send() would
    // lock it again and also alter the list being walked.
    const std::lock_guard lock(m_mutex);
    enqueue({stateQuestions, {}});
    for (auto request = m_lasting.cbegin(); request != m_lasting.cend(); ++request)
        enqueue({request.key(), request.value()});
}

bool DisplayControl::waitUntilIdle(std::chrono::milliseconds limit)
{
    return m_worker.waitUntilIdle(limit);
}

bool DisplayControl::setResolution(int resolution)
{
    // A number outside the list gives an empty name, and then nothing is sent or changed. Number 1
    // gives "1080p".
    const QString name = resolutionNames.value(resolution);
    return !name.isEmpty() &&
           changeMode({"set_resolution", {{"resolution", name}}}, &DisplayState::resolution, resolution);
}

bool DisplayControl::set3dMode(int mode)
{
    // `server` lists "full" where the display has it, but always refuses to set it.
    const QString name = mode3dNames.value(mode);
    return !name.isEmpty() && changeMode({"set_3d", {{"mode", name}}}, &DisplayState::mode3d, mode) &&
           name != "full";
}

// Sets the expected value and raises the count before anything is queued, so that the reading
// queued afterwards carries the new count. The mutex is released before send(), which locks it,
// and before the signal, whose receivers may call state().
bool DisplayControl::changeMode(const Request &request, int DisplayState::*member, int value)
{
    std::unique_lock lock(m_mutex);
    m_expectedState.*member = value;
    ++m_modeChanges;
    lock.unlock();
    const bool accepted = send(request);
    readState();
    emit stateChanged();
    return accepted;
}

bool DisplayControl::setVideoWindow(bool visible, const QRect &rect)
{
    QVariantMap parameters{{"visible", visible}};
    // A hidden window needs no geometry. For a visible one the clip equals the rectangle, and the
    // frame size tells which coordinates both are in.
    if (visible) {
        for (const QString prefix : {"rect_", "clip_"})
            parameters.insert({{prefix + "x", rect.x()},
                               {prefix + "y", rect.y()},
                               {prefix + "width", rect.width()},
                               {prefix + "height", rect.height()}});
        parameters.insert({{"fb_width", designFrame.width()}, {"fb_height", designFrame.height()}});
    }
    return send({"set_video_window_position_and_size", parameters}, true);
}

bool DisplayControl::setVideoWindowSettings(bool stretch, bool deinterlace)
{
    logDebug() << Q_FUNC_INFO << "stretch:" << stretch;
    return send({"set_video_window_settings", {{"stretch", stretch}, {"deinterlace", deinterlace}}}, true);
}

bool DisplayControl::setPowersave(bool enabled)
{
    logDebug() << Q_FUNC_INFO << "enabled:" << enabled;
    // A new `server` starts with the picture on.
    return send({"set_powersave", {{"enabled", enabled}}}, enabled);
}

// Returns whether `server` answered the last finished request, not how this one fares; a failure
// of this one follows as requestFailed(). A request that isn't lasting removes the remembered one
// of the same action, so after setPowersave(true) and then setPowersave(false) nothing is left to
// repeat.
bool DisplayControl::send(const Request &request, bool lasting)
{
    const std::lock_guard lock(m_mutex);
    if (lasting)
        m_lasting.insert(request.action, request.parameters);
    else
        m_lasting.remove(request.action);
    enqueue(request);
    return m_serverAnswers;
}

// The caller must hold the mutex, because the count of mode changes is copied here. The copy
// records which changes came before this request.
void DisplayControl::enqueue(const Request &request)
{
    m_worker.runNewest(request.action, [this, request, modeChanges = m_modeChanges] {
        if (request.action == stateQuestions)
            fetchState(modeChanges);
        else
            deliver(request);
    });
}

void DisplayControl::fetchState(int modeChanges)
{
    // Asked before the mutex is taken, so that state() and expectedState() don't have to wait for
    // `server`.
    const std::optional<DisplayState> state = askForState();

    std::unique_lock lock(m_mutex);
    m_serverAnswers = state.has_value();
    const auto states = [this] { return std::pair(m_state, m_expectedState); };
    const auto before = states();
    m_state = state.value_or(DisplayState());
    // A reading queued before the latest mode change must not undo the expectation. If it carries
    // count 1 and a second change has made the count 2, only m_state is updated, and the reading
    // with count 2 settles the expected state.
    if (modeChanges == m_modeChanges)
        m_expectedState = m_state;
    const bool changed = !(before == states());
    lock.unlock();
    if (changed)
        emit stateChanged();
}

void DisplayControl::deliver(const Request &request)
{
    const Answer answer = ask(request.action, request.parameters);

    std::unique_lock lock(m_mutex);
    // A refusal is an answer too, so it leaves m_serverAnswers true although requestFailed()
    // follows.
    m_serverAnswers = answer.arrived();
    lock.unlock();
    if (!answer.success) {
        logError() << "Display request" << request.action << "failed";
        emit requestFailed(request.action);
    }
}

} // namespace velmo

#include "moc_displaycontrol.cpp"
