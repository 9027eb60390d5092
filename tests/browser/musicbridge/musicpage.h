#pragma once

#include <webhost/webhost.h>

extern "C" char videoIsPlaying;

namespace velmo::test {

/// A page that may use the music plug-in, over the sample catalogue unless the test writes another.
/// Its script has `S`, the session; `next(object, event)` and `ask(kind, ...)`, which are promises;
/// `track(id)` and the like; and `record(object, ...events)`, which adds a line to `log` for each.
class MusicPage : public testing::Test {
protected:
    struct Case {
        QString script, result;
    };

    void SetUp() override { reload(); }
    void reload();
    void logIn();
    void expectAll(const QList<Case> &cases);
    /// Until the log holds that many lines; answers and empties it.
    QStringList heard(int lines);

    /// Replaces a member of the people's file, as the service would: "playlists/morning/name".
    static void changePeople(const QString &path, const QByteArray &json);

    WebHost host;
};

} // namespace velmo::test
