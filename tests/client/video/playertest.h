#pragma once

#include "video/mediaplayermanager.h"

#include <clienttest.h>
#include <media.h>
#include <television.h>

#include <QMetaEnum>

namespace velmo::test {

/// The application's player on a running television, with a record of what it announces.
class PlayerTest : public testing::Test {
protected:
    PlayerTest()
    {
        QObject::connect(&player, &MediaPlayerManager::mediaStatusChanged, &m_listener, [this](int status) {
            hear(QMetaEnum::fromType<MediaStatus::Status>().valueToKey(status));
        });
        QObject::connect(&player, &MediaPlayerManager::mediaStateChanged, &m_listener, [this](int state) {
            hear(QMetaEnum::fromType<MediaState::State>().valueToKey(state));
        });
        QObject::connect(&player, &MediaPlayerManager::errorChanged, &m_listener, [this] {
            hear(QMetaEnum::fromType<MediaError::Error>().valueToKey(player.error()) +
                 QString(player.suppressErrors() ? "(suppressed)" : ""));
        });
    }

    /// The statuses, states and errors since the last call, up to the one awaited: "LoadingMedia NoMedia".
    QString heardUntil(const QString &last)
    {
        const int count =
            waitUntil([&] { return m_heard.contains(last); }) ? m_heard.indexOf(last) + 1 : m_heard.size();
        const QString heard = m_heard.mid(0, count).join(' ');
        m_heard = m_heard.mid(count);
        return heard;
    }

    /// Stops what plays, and opens one of the test films, or any path.
    testing::AssertionResult open(const QString &name, bool autoPlay = true, qint64 startPosition = 0)
    {
        MediaItem item;
        item.setUrl(QUrl(name.contains('/') ? name : media::path(name)));
        item.setAutoPlay(autoPlay);
        item.setStartPosition(startPosition);
        return open(item);
    }

    testing::AssertionResult open(const MediaItem &item)
    {
        player.stop();
        m_heard.clear();
        player.openMedia(item);
        const QString state = item.autoPlay() ? "PlayingState" : "PausedState";
        const QString heard = heardUntil(state);
        return heard.endsWith(state) ? testing::AssertionSuccess()
                                     : testing::AssertionFailure() << qPrintable(heard);
    }

    bool seekEnds()
    {
        return waitUntil([this] { return !player.seeking(); });
    }
    bool passes(quint64 position)
    {
        return waitUntil([&] { return player.position() > position; });
    }

    Server server;
    MediaPlayerManager &player = *client().mediaPlayerManager();

private:
    void hear(const QString &event) { m_heard << event; }

    QStringList m_heard;
    QObject m_listener;
};

} // namespace velmo::test
