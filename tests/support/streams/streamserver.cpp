/*
 * Serves bytes from memory in the way that a Manner describes. serve() registers a handler for a
 * path; for each request it settles the status, the range and the stated length, writes the head
 * and leaves the body to send(). That writes one burst at a time from timers, until the part is
 * complete or the cut is reached. serveHls() has ffmpeg fill a folder and serves its files in the
 * same way.
 */
#include "streamserver.h"

#include <support/program.h>

#include <QDir>
#include <QTimer>

namespace velmo::test {

StreamServer::StreamServer(const QUrl &address) : WebServer(address)
{
    if (address.scheme() == "https") {
        writeFile("/tmp/authority.pem",
                  QSslConfiguration::defaultConfiguration().caCertificates().last().toPem());
        // Reaches only programs started later, so the server has to be made before the client that
        // needs it.
        qputenv("SSL_CERT_FILE", "/tmp/authority.pem");
    }
}

QString StreamServer::serve(const QString &path, const QByteArray &bytes, Manner manner)
{
    // Shared by all requests for this path: with cutAt(1000).times(1) the first one is cut and the
    // second is not.
    const auto faultsLeft = std::make_shared<int>(manner.faults);
    handle(path, [=](const HttpRequest &request, QTcpSocket *socket) {
        const Manner now = (*faultsLeft)-- > 0 ? manner : manner.cutAt(INT_MAX).failWith(0);
        // Nothing is written and the socket stays open, so the client waits.
        if (now.status < 0)
            return;
        if (now.status > 0)
            return HttpResponse{now.status}.send(socket);

        // "bytes=100-199" gives "100" and "199"; the open "bytes=100-" gives an empty second part,
        // which means up to the end.
        const QByteArrayList range = request.headers.value("range").mid(qstrlen("bytes=")).split('-');
        const bool isPart = now.ranges && range.size() == 2 && now.refusal == 0;
        const int stated = bytes.size() * now.overstated;
        const int from = isPart ? range[0].toInt() : 0;
        if (now.refusesBehindEnd && from >= bytes.size())
            return HttpResponse{416}.send(socket);
        // A range names its last byte, so 100-199 ends before offset 200.
        const int end =
            isPart && !range[1].isEmpty() ? qMin(range[1].toInt() + 1, bytes.size()) : bytes.size();
        const int refused = range.size() == 2 ? now.refusal : 0;
        HttpResponse response{refused != 0 ? refused : isPart ? 206 : 200, {}, now.headers};
        if (isPart) // As nginx does, without the header for the whole.
            response.headers
                << QString("Content-Range: bytes %1-%2/%3").arg(from).arg(end - 1).arg(stated).toLatin1();
        else if (now.ranges)
            response.headers << "Accept-Ranges: bytes";
        // For 1000 bytes with doubled length, a request from 100 on states 2000 - 100 = 1900
        // bytes, though 900 follow.
        socket->write(
            response.head(now.length ? std::optional<qint64>(end * now.overstated - from) : std::nullopt));
        send(socket, bytes.left(end), from, now);
    });
    return url(path);
}

void StreamServer::send(QTcpSocket *socket, const QByteArray &bytes, int from, const Manner &manner)
{
    // Offsets count from the start of the file, also in a range, so a part that begins behind the
    // cut gets no bytes.
    const int end = manner.stalls && m_resumed ? bytes.size() : qMin(bytes.size(), manner.brokenAt);
    const int count = qBound(0, end - from, manner.burst);
    socket->write(bytes.mid(from, count));
    from += count;
    // A stalled answer comes back with a count of 0 every period, at least 20 ms, until m_resumed
    // lifts its end. The socket is the timer's context, so a closed and deleted connection stops
    // the round.
    if (from >= bytes.size() || (from >= end && !manner.stalls))
        socket->disconnectFromHost();
    else
        QTimer::singleShot(qMax(manner.period, 20ms), socket, [=] { send(socket, bytes, from, manner); });
}

QString StreamServer::serveHls(const QString &name, const QString &film, const QString &options)
{
    const QDir folder("/tmp/" + name);
    folder.mkpath(".");
    const QString arguments = "-map 0 " + options + " -hls_time 2 -hls_list_size 0 -hls_segment_filename " +
                              folder.filePath(options.contains("single_file") ? "all.ts" : "%d.ts");
    // The arguments are split at blanks, so the name must not contain any; the film's path is
    // passed separately and may.
    const Outcome made =
        run(QStringList{"ffmpeg", "-i", film} + arguments.split(' ') << folder.filePath("list.m3u8"));
    EXPECT_EQ(made.status, 0) << qPrintable(made.output);
    for (const QString &file : folder.entryList(QDir::Files))
        serve('/' + name + '/' + file, readFile(folder.filePath(file)));
    return url('/' + name + "/list.m3u8");
}

} // namespace velmo::test
