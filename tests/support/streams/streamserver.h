#pragma once

#include <support/testing.h>
#include <support/webserver.h>

#include <climits>

namespace velmo::test {

/// How a StreamServer sends a file. Each setter answers the changed copy: Manner().cutAt(1000).times(1).
struct Manner {
    Manner withoutRanges() const { return with(&Manner::ranges, false); }
    /// As a live stream.
    Manner withoutLength() const { return withoutRanges().lengthUntold(); }
    Manner lengthUntold() const { return with(&Manner::length, false); }
    Manner header(const QByteArray &line) const
    {
        return with(&Manner::headers, headers + QByteArrayList{line});
    }
    /// That many bytes at once, each time.
    Manner inBursts(int bytes, std::chrono::milliseconds time) const
    {
        return with(&Manner::burst, bytes).with(&Manner::period, time);
    }

    // Faults. The offsets are those of the file.
    Manner cutAt(int offset) const { return with(&Manner::brokenAt, offset); }
    /// Until StreamServer::resume().
    Manner stallAt(int offset) const { return cutAt(offset).with(&Manner::stalls, true); }
    Manner failWith(int code) const { return with(&Manner::status, code); }
    Manner neverAnswer() const { return failWith(-1); }
    /// The server promises ranges, but answers with this status and the whole film.
    Manner refuseRanges(int code) const { return with(&Manner::refusal, code); }
    /// As long again as the film is.
    Manner doubleLength() const { return with(&Manner::overstated, 2); }
    /// A part behind the film's end is refused, without a word on where that is.
    Manner refuseBehindEnd() const { return with(&Manner::refusesBehindEnd, true); }
    /// Only that many requests suffer them.
    Manner times(int count) const { return with(&Manner::faults, count); }

    bool ranges = true;
    bool length = true;
    QByteArrayList headers;
    int burst = INT_MAX;
    std::chrono::milliseconds period{0};
    int brokenAt = INT_MAX;
    bool stalls = false;
    int status = 0;
    int refusal = 0;
    int overstated = 1;
    bool refusesBehindEnd = false;
    int faults = INT_MAX;

private:
    template <typename T>
    Manner with(T Manner::*member, T value) const
    {
        Manner copy = *this;
        copy.*member = value;
        return copy;
    }
};

/// A web server for films and streams, with the faults of real ones. With "https", libcurl trusts it too.
class StreamServer : public WebServer {
public:
    explicit StreamServer(const QUrl &address = QUrl("http://127.0.0.1"));

    /// Answers the address.
    QString serve(const QString &path, const QByteArray &bytes, Manner manner = {});
    /// Has ffmpeg cut a film into "/NAME/0.ts" and so on, two seconds each, and serves all that it made from
    /// the folder "/tmp/NAME". Answers the address of "/NAME/list.m3u8".
    QString serveHls(const QString &name, const QString &film, const QString &options = "-c copy");
    /// Stalled answers go on, and no other stalls.
    void resume() { m_resumed = true; }

private:
    void send(QTcpSocket *socket, const QByteArray &bytes, int from, const Manner &manner);

    bool m_resumed = false;
};

} // namespace velmo::test
