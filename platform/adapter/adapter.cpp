/*
 * Serves a media server's descriptions, SOAP actions and transport streams over HTTP. A GET of the
 * stream path makes a Stream under a new connection id, and a POST of "Tune" names that id to
 * change what the Stream carries. A timer rereads the condition file, forgets streams whose
 * sockets are gone and lets the others send what is due. Requests go by the condition as of the
 * last tick, and new connections begin with m_latest, which tunes to unscrambled channels update.
 */
#include "adapter.h"

#include <QCoreApplication>
#include <QFile>
#include <QXmlStreamReader>

#include <cstdio>

namespace velmo::adapter {

namespace {

constexpr quint16 port = 8790;
constexpr unsigned firstNumber = 2;
// This and the next lie far above the channels' numbers, which count up from 2. Stream::carry()
// compares nothing but the programme number, so the alert and the blank need their own to count as
// a change.
constexpr unsigned alertProgram = 0xFFFE;
constexpr unsigned blankProgram = 0xFFFF;
constexpr char streamPath[] = "/stream.ts";
constexpr char protocolInfo[] = "http-get:*:video/mpeg:*";
constexpr char xmlType[] = "Content-Type: text/xml; charset=\"utf-8\"";

// A file that can't be opened reads as an empty one. answer() makes a 404 of that, and flow()
// takes it for no special condition.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QByteArray description(const QString &name)
{
    return contentOf(QCoreApplication::applicationDirPath() + "/../adapter/" + name);
}

/// The text of each element, by its name.
QMap<QString, QString> textsOf(const QByteArray &xml)
{
    // The keys are local names without their prefix, and texts under the same name are joined.
    // Malformed XML ends the loop, and what was read until then is kept.
    QMap<QString, QString> texts;
    QString element;
    for (QXmlStreamReader reader(xml); !reader.atEnd();) {
        if (reader.readNext() == QXmlStreamReader::StartElement)
            element = reader.name().toString();
        else if (reader.isCharacters() && !reader.isWhitespace())
            texts[element] += reader.text();
    }
    return texts;
}

// Escapes the text but not the name. Both go in by one call of arg(), so that a "%1" within the
// text stays as it is.
QString element(const QString &name, const QString &text)
{
    return QString("<%1>%2</%1>").arg(name, text.toHtmlEscaped());
}

// The outcome travels in the HTTP status line. After a tune, act() still adds headers and a body
// to it.
HttpResponse withReason(int status, const QByteArray &reason)
{
    return {status, {}, {}, reason};
}

} // namespace

Adapter::Adapter(const QHostAddress &address)
    : m_server([this](const HttpRequest &request, QTcpSocket *socket) { answer(request, socket); })
{
    const auto stations = air::stations();
    for (const air::Station &station : *stations) {
        for (air::Channel channel : station.channels) {
            if (station.modulation != air::Modulation::Qam || channel.film.empty())
                continue;
            // The size is taken before the channel goes in, and skipped channels don't count, so
            // the numbers have no gaps: 2 + 0 = 2, then 2 + 1 = 3.
            channel.program = firstNumber + unsigned(m_channels.size());
            m_channels[channel.program] = channel;
            if (m_latest.film.empty() && !channel.scrambled)
                m_latest = channel;
        }
    }
    // Also thrown when all cable channels are scrambled. The alert, the blank and new connections
    // are copies of m_latest, so it needs a film from the start.
    if (m_latest.film.empty())
        throw std::runtime_error("the air has no channel on cable");
    m_alert = m_latest;
    m_alert.program = alertProgram;

    if (!m_server.listen(address, port))
        throw std::runtime_error(m_server.errorString().toStdString());
    // Else a word left by an earlier run would steer this one. It comes after listen(), so that a
    // second adapter, which fails there, leaves the condition of the running one alone.
    QFile::remove(conditionFile);
    m_clock.callOnTimeout([this] { flow(); });
    // At the 10,000 packets a second to which Stream fills up, a tick of 20 ms is about 200
    // packets per stream.
    m_clock.start(20);
}

QString Adapter::udn() const
{
    return textsOf(description("device.xml")).value("UDN");
}

QString Adapter::url(const QString &path) const
{
    return QString("http://%1:%2%3").arg(m_server.serverAddress().toString()).arg(port).arg(path);
}

void Adapter::answer(const HttpRequest &request, QTcpSocket *socket)
{
    if (request.method == "POST")
        act(request).send(socket);
    else if (request.method != "GET")
        HttpResponse{501}.send(socket);
    else if (request.url.path() == streamPath)
        openStream(socket);
    else if (const QByteArray text = description(request.url.fileName()); !text.isEmpty())
        HttpResponse{200, text, {xmlType}}.send(socket);
    else
        HttpResponse{404}.send(socket);
}

void Adapter::openStream(QTcpSocket *socket)
{
    if (m_condition == "outage")
        return withReason(503, "Cable service is interrupted").send(socket);
    // Ids begin at 1. A missing or malformed ConnectionID becomes 0 in act() and so matches no
    // stream.
    const int id = ++m_lastConnectionId;
    const HttpResponse response{
        200, {}, {"Content-Type: video/mpeg", "scid.dlna.org: " + QByteArray::number(id)}};
    // The head must be in the socket before flow() can write packets behind it.
    socket->write(response.head(std::nullopt));
    // The socket owns the Stream. When it is deleted, the QPointer in the map turns null, and
    // flow() removes the entry.
    m_streams[id] = new Stream(socket, m_condition == "alert" ? m_alert : m_latest);
}

HttpResponse Adapter::act(const HttpRequest &request)
{
    // The header has the form "service#action", usually in quotes. The service is repeated as the
    // namespace of the answer.
    const QString soapAction = QString(request.headers["soapaction"]).remove('"');
    const QString service = soapAction.section('#', 0, 0);
    const QString action = soapAction.section('#', 1);
    const Arguments arguments = textsOf(request.body);

    HttpResponse response;
    QString results;
    if (action == "Browse") {
        results = browse(arguments);
    } else if (action == "GetProtocolInfo") {
        results = element("Source", protocolInfo) + element("Sink", {});
    } else if (action == "GetCurrentConnectionIDs") {
        QStringList ids;
        for (const int id : m_streams.keys())
            ids << QString::number(id);
        results = element("ConnectionIDs", ids.join(','));
    } else if (action == "Tune") {
        const int id = arguments["ConnectionID"].toInt();
        const unsigned number = arguments["TuneParameters"].toUInt();
        // Replaces the whole response, so that the status and reason of the tune survive when
        // headers and body are added below.
        response = tune(id, number);
        std::fprintf(stderr, "connection %d, tune to %u: %d\n", id, number, response.status);
    } else {
        return withReason(500, "Invalid Action");
    }
    response.headers << xmlType;
    // The service comes from the client and must be escaped. The action is one of the four names
    // above by now, and the results are finished XML.
    response.body = QString("<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body>"
                            "<u:%1Response xmlns:u=\"%2\">%3</u:%1Response></s:Body></s:Envelope>")
                        .arg(action, service.toHtmlEscaped(), results)
                        .toUtf8();
    return response;
}

QString Adapter::browse(const Arguments &arguments) const
{
    QStringList numbers;
    for (const auto &[number, channel] : m_channels)
        numbers << QString::number(number);
    const QString item =
        QString("<item id=\"1\" parentID=\"0\" restricted=\"1\"><dc:title>Cable TV</dc:title>"
                "<upnp:class>object.item.videoItem.videoBroadcast</upnp:class>"
                "<res protocolInfo=\"%1\" ocap:channelList=\"%2\">%3</res></item>")
            .arg(protocolInfo, numbers.join(','), url(streamPath));
    const QString root = "<container id=\"0\" parentID=\"-1\" childCount=\"1\" restricted=\"1\">"
                         "<dc:title>Root</dc:title><upnp:class>object.container</upnp:class></container>";

    // Metadata of any object but "0" is that of the item. Otherwise only the root has a child, at
    // index 0: asked from index 1, it returns 0 entries of 1 match.
    const bool ofRoot = arguments["ObjectID"] == "0";
    QString entry;
    if (arguments["BrowseFlag"] == "BrowseMetadata")
        entry = ofRoot ? root : item;
    else if (ofRoot && arguments["StartingIndex"].toInt() == 0)
        entry = item;
    return element("Result", "<DIDL-Lite xmlns=\"urn:schemas-upnp-org:metadata-1-0/DIDL-Lite/\" "
                             "xmlns:dc=\"http://purl.org/dc/elements/1.1/\" "
                             "xmlns:upnp=\"urn:schemas-upnp-org:metadata-1-0/upnp/\" "
                             "xmlns:ocap=\"urn:schemas-cablelabs-com:metadata-1-0/\">" +
                                 entry + "</DIDL-Lite>") +
           element("NumberReturned", entry.isEmpty() ? "0" : "1") +
           element("TotalMatches", ofRoot || !entry.isEmpty() ? "1" : "0") + element("UpdateID", "1");
}

HttpResponse Adapter::tune(int connectionId, unsigned number)
{
    Stream *stream = m_streams.value(connectionId);
    if (!stream)
        return withReason(500, "No such connection");
    if (m_condition == "alert")
        return withReason(503, "Emergency alert");
    if (m_condition == "outage") {
        // A copy without a film, so m_latest keeps its picture for new connections. The stream
        // stays blank after the outage until it is tuned again or an alert takes it over.
        air::Channel blank = m_latest;
        blank.program = blankProgram;
        blank.film.clear();
        stream->carry(blank);
        return withReason(203, "Cable service is interrupted");
    }

    // Takes the next channel at or above the number, or else the first. With channels 2 to 4, both
    // 1 and 7 carry channel 2 and answer 601.
    const auto next = m_channels.lower_bound(number);
    const air::Channel &channel = (next != m_channels.end() ? next : m_channels.begin())->second;
    stream->carry(channel);
    // The stream does change to the scrambled channel, but m_latest doesn't, so that new
    // connections begin with a picture.
    if (channel.scrambled)
        return withReason(201, "This channel is not part of your subscription");
    m_latest = channel;
    return channel.program == number ? HttpResponse() : withReason(601, "No such channel");
}

void Adapter::flow()
{
    // Compared as it stands, without trimming: a line break after the word would make it match
    // nothing.
    m_condition = contentOf(conditionFile);
    // keys() is a copy, so entries can be removed within the loop.
    for (const int id : m_streams.keys()) {
        Stream *stream = m_streams[id];
        if (!stream) {
            m_streams.remove(id);
            continue;
        }
        // When the alert is over, a stream stays there until it is tuned again.
        if (m_condition == "alert")
            stream->carry(m_alert);
        stream->flow(m_condition == "stall");
    }
}

} // namespace velmo::adapter
