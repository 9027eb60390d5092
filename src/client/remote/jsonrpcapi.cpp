/*
 * Answers the remote-control calls of phones by acting on the player, the key input and the text
 * field on the screen. methods() lists each call with its function and its parameter, if any.
 * registerAPI() wraps every entry in a handler that picks the argument out of the request, runs
 * the function and packs its result. The functions keep no state of their own and go through the
 * Application's objects. Many answer true for having taken the call, even if it had no effect.
 */
#include "jsonrpcapi.h"

#include "application.h"
#include "keyinjection.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetv/livetv.h"
#include "video/mediaplayermanager.h"
#include "view/declarativeview.h"

#include <basekit/logger.h>
#include <basekit/timeutils.h>
#include <rpcline/ijsonrpcserver.h>

#include <QQmlProperty>

namespace velmo {
namespace {

/// A method's one parameter; invalid for a method that has none.
using Argument = const QVariant &;

MediaPlayerManager &player()
{
    return *Application::instance()->mediaPlayerManager();
}

bool canSeek()
{
    return player().opened() && !player().isLivetv();
}

/// An answer that starts with the player's state.
QVariantMap withState(QVariantMap answer)
{
    answer.insert("playing", player().playing());
    answer.insert("paused", player().paused());
    return answer;
}

/// Live TV has its channel in a title's place, as in "7.1 KVEL".
QString titleOf(const MediaItem &item)
{
    if (!player().isLivetv())
        return item.title();
    const QString id = Application::instance()->liveTV()->selectedChannel();
    const auto channel = Application::instance()->liveTVChannels()->getChannelByVirtualId(id);
    // A channel that isn't in the list is named by its id alone.
    return channel ? id + ' ' + channel->name().trimmed() : id;
}

/// The text field on the screen, if there is one; that of a page which another page hides doesn't count.
QObject *getTextInput()
{
    const DeclarativeView *view = Application::instance()->declarativeView();
    return view ? view->findShown("textinput") : nullptr;
}

QVariant jsonPressKey(const char *key)
{
    logDebug() << "Json-RPC server sent a key press: " << key;
    pressKey(key);
    return true;
}

QVariant jsonPlay(Argument)
{
    logInfo() << "Json-RPC server called play()";
    player().play();
    return true;
}

QVariant jsonPause(Argument)
{
    logInfo() << "Json-RPC server called pause()";
    // The call works as a switch: a second one resumes.
    if (player().paused())
        player().play();
    else
        player().pause();
    return true;
}

QVariant jsonStop(Argument)
{
    logInfo() << "Json-RPC server called stop()";
    player().stop();
    return true;
}

QVariant jsonSeek(Argument milliseconds)
{
    logInfo() << "Json-RPC server called seek(): " << milliseconds.toULongLong();
    // With nothing open or live TV on, the call does nothing and still answers true.
    if (canSeek())
        player().setPosition(milliseconds.toULongLong());
    return true;
}

QVariant jsonSeekPercent(Argument percent)
{
    if (canSeek()) {
        // Multiplied first, since whole-number division of the percentage would give 0 below 100:
        // 25% of 5,400,000 ms is 1,350,000.
        const quint64 target = player().duration() * percent.toUInt() / 100;
        logInfo() << "Json-RPC server called seekPercent(): " << target << ", (" << percent.toUInt() << "%)";
        player().setPosition(target);
    }
    return true;
}

QVariant jsonPlayFile(Argument fileName)
{
    const QUrl url(fileName.toString());
    logInfo() << "Json-RPC server called playFile(" << url << ")";
    // A film keeps its place. But live TV is on whenever nothing else is, and a web page gives way at any
    // time.
    if (player().isLivetv() || player().externalPlayerState() != MediaState::StoppedState)
        player().stop();
    player().openMedia(url);
    return true;
}

QVariant jsonPlayerState(Argument)
{
    logDebug() << "Json-RPC server called playerState()";
    return withState({{"seekable", player().seekable()}, {"stream", titleOf(*player().mediaItem())}});
}

QVariant jsonGetTime(Argument)
{
    logDebug() << "Json-RPC server called getTime()";
    return withState({{"time", player().position()}, {"total", player().duration()}});
}

QVariant jsonGetTimePercent(Argument)
{
    const quint64 duration = player().duration();
    // Without a known duration the answer is 0, which also avoids a division by zero. 1,350,000 of
    // 5,400,000 ms gives 25.
    const uint percent = duration == 0 ? 0 : uint(player().position() * 100 / duration);
    logDebug() << "Json-RPC server called getTimePercent(). Ret val=" << percent;
    return percent;
}

QVariant jsonGetNowPlayingInfo(Argument)
{
    logDebug() << "Json-RPC server called getNowPlayingData()";
    const MediaItem *item = player().mediaItem();
    const quint64 position = player().position();
    const quint64 duration = player().duration();
    // "time" and "duration" are formatted by msToHMS(); the MS entries hold the same values as the
    // player gives them.
    QVariantMap info{
        {"title", titleOf(*item)},
        {"artist", item->artist()},
        {"album", item->album()},
        {"thumb", item->iconUrl().adjusted(QUrl::RemoveUserInfo)},
        // The query may hold a key to the viewer's account. Phones fetch only the picture.
        {"url", item->url().adjusted(QUrl::RemoveUserInfo | QUrl::RemoveQuery)},
        {"time", TimeUtils::msToHMS(uint(position))},
        {"duration", TimeUtils::msToHMS(uint(duration))},
        {"timeMS", position},
        {"durationMS", duration},
    };
    // 1 stands for video, with or without sound, and 0 for sound alone. The entry is left out
    // while the player has neither.
    if (player().hasVideo() || player().hasAudio())
        info.insert("type", player().hasVideo() ? 1 : 0);
    return withState(info);
}

QVariant jsonKboardState(Argument)
{
    logDebug() << "Json-RPC server called kboardState()";
    const QObject *field = getTextInput();
    // Echo mode 0 is Qt Quick's TextInput.Normal; any other, such as a password's, counts as
    // hidden. A field without the property gives 0 and so counts as plain.
    const bool hidden = field && field->property("echoMode").toInt() != 0;
    // A hidden field's text is not sent; the phone learns only that there is such a field.
    const QString text = field && !hidden ? field->property("text").toString() : QString();
    return QVariantMap{{"active", field != nullptr}, {"hidden", hidden}, {"text", text}};
}

QVariant jsonTextSet(Argument text)
{
    QObject *field = getTextInput();
    if (!field)
        return false;
    // The text may be a password, so the log gets asterisks.
    logInfo() << "Json-RPC client requested a text set to: " << QStringLiteral("***");
    // False also when the field's text can't be written.
    return QQmlProperty::write(field, "text", text);
}

QVariant jsonVersion(Argument)
{
    logDebug() << "Json-RPC server called version()";
    return 1.0;
}

QVariant jsonShutdown(Argument status)
{
    logInfo() << "Json-RPC server called shutdown(). Quitting with retVal=" << status.toInt() << ". See ya!";
    // exit() only tells the event loop to end, so this function still returns its answer.
    QCoreApplication::exit(status.toInt());
    return true;
}

QVariant jsonSetVolume(Argument volume)
{
    // The number is logged and changes nothing.
    logInfo() << "Json-RPC server called setVolume(" << volume.toInt() << ")";
    return true;
}

// One entry of the table in methods(). The handler passes on a single argument, so a second entry
// in params would not reach run.
struct Method {
    const char *name;
    std::function<QVariant(Argument)> run;
    QList<JsonParamDesc> params = {};
};

Method keyMethod(const char *name, const char *key)
{
    // Only the pointer is captured, so key must live as long as the handler, as a literal does.
    return {name, [key](Argument) { return jsonPressKey(key); }};
}

/// The volume belongs to the television set; phones still expect these answers.
Method volumeMethod(const char *name, const QVariant &answer)
{
    // The answer is fixed when the table is built: "volume" gives 100 and "volumeUp" true,
    // whatever was called before.
    return {name, [name, answer](Argument) {
                logInfo() << QByteArray("Json-RPC server called ").append(name).append("()").constData();
                return answer;
            }};
}

std::vector<Method> methods()
{
    // These names and those of the parameters are what callers send, so changing one breaks them.
    return {
        keyMethod("pressHomeKey", "Home"),
        keyMethod("pressUpKey", "Up"),
        keyMethod("pressDownKey", "Down"),
        keyMethod("pressLeftKey", "Left"),
        keyMethod("pressRightKey", "Right"),
        keyMethod("pressBackKey", "Back"),
        keyMethod("pressSelectKey", "Select"),
        keyMethod("pressInfoKey", "Info"),
        keyMethod("pressPlayPauseKey", "PlayPause"),
        {"play", jsonPlay},
        {"pause", jsonPause},
        {"stop", jsonStop},
        {"keyboardState", jsonKboardState},
        {"playerState", jsonPlayerState},
        {"getTimePercent", jsonGetTimePercent},
        {"getTime", jsonGetTime},
        {"version", jsonVersion},
        volumeMethod("volume", 100.0f),
        volumeMethod("volumeUp", true),
        volumeMethod("volumeDown", true),
        volumeMethod("toggleMute", 100.0f),
        {"getNowPlayingInfo", jsonGetNowPlayingInfo},
        {"setText", jsonTextSet, {{JsonParamType::Str, "newText"}}},
        {"shutdown", jsonShutdown, {{JsonParamType::Num, "retVal"}}},
        {"setVolume", jsonSetVolume, {{JsonParamType::Num, "newVolume"}}},
        {"seek", jsonSeek, {{JsonParamType::Num, "miliSecs"}}},
        {"seekPercent", jsonSeekPercent, {{JsonParamType::Num, "percent"}}},
        {"playFile", jsonPlayFile, {{JsonParamType::Str, "fileName"}}},
    };
}

} // namespace

void JsonRPCAPI::registerAPI(QSharedPointer<IJsonRpcServer> server)
{
    logDebug() << "Registering Json-RPC Server API";
    for (const Method &method : methods()) {
        JsonProcDesc description;
        description.name = method.name;
        description.idempotent = true;
        description.params = method.params;
        // The handler holds its own copy of the entry, as the table is gone once registerAPI()
        // returns.
        const auto handler = [method](QSharedPointer<JsonRequest> request) {
            const JsonParams params = request->params();
            // {"percent": 25} and [25] both give 25. For a method without parameters, value(0)
            // gives a default description instead of reading past the end, and run ignores the
            // argument.
            const QVariant argument = params.isNamedParams() ? params.paramByName(method.params.value(0).name)
                                                             : params.paramByIndex(0);
            return resultFor(*request, method.run(argument));
        };
        server->registerMethod(handler, description, {});
    }
}

} // namespace velmo
