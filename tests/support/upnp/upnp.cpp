/*
 * Runs minidlna or plays a media server itself, and sends requests to the box as a control point
 * would. The fake server answers over HTTP through its web member, while a timer multicasts its
 * announcements. holds() and pages() both answer at controlPath with what listing() builds.
 * control() puts its requests into the same envelope() as those answers and sends them with
 * askBox().
 */
#include "upnp.h"

#include <QDir>
#include <QRegularExpression>

namespace velmo::test {

namespace {

// The description and the announcements both use this, so that they agree on the device's type.
constexpr char mediaServerType[] = "urn:schemas-upnp-org:device:MediaServer:1";
/// In memory, where its database is quick to build.
const QString home = "/dev/shm/minidlna";

QStringList miniDlnaCommand(const QString &folder)
{
    // The log lives here too: an old one would already contain the words that the constructor
    // waits for. A second MiniDlna would take the folder away from the first, so there can be one
    // at a time.
    QDir(home).removeRecursively();
    // The uuid setting gets the identifier without its prefix "uuid:", which is five characters
    // long.
    writeFile(home + "/settings",
              QString("media_dir=%1\ndb_dir=%2\nlog_dir=%2\nnetwork_interface=eth0\n"
                      "friendly_name=Attic\nroot_container=B\ninotify=no\nwide_links=yes\n"
                      "uuid=%3\n")
                  .arg(folder, home, QString(MiniDlna::udn).mid(5))
                  .toUtf8());
    return {"/usr/sbin/minidlnad", "-S", "-R", "-f", home + "/settings", "-P", home + "/pid"};
}

QByteArray envelope(const QString &action, const QString &service, const QMap<QString, QString> &arguments)
{
    QString content;
    // The values are escaped, so a whole DIDL-Lite document travels as plain text inside Result.
    // The map yields the arguments sorted by name, not in the order in which the caller wrote
    // them.
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument)
        content += QString("<%1>%2</%1>").arg(argument.key(), argument->toHtmlEscaped());
    // One arg() call replaces all three places in a single pass, so a "%1" within the content
    // stays as it is.
    return QString(R"(<s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/"><s:Body>)"
                   R"(<u:%1 xmlns:u="urn:schemas-upnp-org:service:%2:1">%3</u:%1></s:Body></s:Envelope>)")
        .arg(action, service, content)
        .toUtf8();
}

} // namespace

MiniDlna::MiniDlna(const QString &folder) : Program(miniDlnaCommand(folder))
{
    EXPECT_TRUE(
        waitUntil([] { return readFile(home + "/minidlna.log").contains("Finished parsing"); }, 120s));
}

FakeMediaServer::FakeMediaServer(const QByteArray &action, const QByteArray &name)
{
    QByteArray services;
    // In this loop, name is the service's and hides the constructor's argument. The control URL of
    // the first service comes out as "/ContentDirectory" and has to match controlPath, where the
    // answers to Browse stand.
    for (const auto &[name, offered] : {std::pair<QByteArray, QByteArray>{"ContentDirectory", action},
                                        {"ConnectionManager", "GetProtocolInfo"}}) {
        services += "<service><serviceType>urn:schemas-upnp-org:service:" + name +
                    ":1</serviceType><SCPDURL>/" + name + ".xml</SCPDURL><controlURL>/" + name +
                    "</controlURL><eventSubURL>/events</eventSubURL></service>";
        web.answer('/' + name + ".xml", {200, "<scpd><actionList><action><name>" + offered +
                                                  "</name></action></actionList></scpd>"});
    }
    description = QByteArray("<root><device><deviceType>") + mediaServerType + "</deviceType><friendlyName>" +
                  name + "</friendlyName><UDN>" + udn +
                  "</UDN><iconList><icon><url>icon.png</url></icon></iconList><serviceList>" + services +
                  "</serviceList></device></root>";
    web.answer("/", {200, description});

    m_socket.bind(QHostAddress(boxAddress));
    QObject::connect(&m_announcing, &QTimer::timeout, [this] { notify("alive"); });
    // The first announcement goes out only once the test's event loop runs.
    m_announcing.start(100);
}

void FakeMediaServer::holds(const QString &entries, bool wrapped)
{
    // The blank after each tag's name keeps longer names out, but an element without attributes
    // isn't counted either. TotalMatches goes out as 0, whatever this count is.
    const int count = entries.count("<item ") + entries.count("<container ");
    web.answer(controlPath, listing(wrapped ? didl(entries) : entries, count, 0));
}

void FakeMediaServer::pages(const QStringList &entries, int pageSize)
{
    // The handler keeps copies of the entries and the page size, as it runs long after this call.
    // Of five entries with a page size of 2, a request for ten from index 4 gets one, with
    // NumberReturned 1 and TotalMatches 5.
    web.handle(controlPath, [=](const HttpRequest &request, QTcpSocket *socket) {
        const auto number = [&](const QString &argument) {
            return QRegularExpression('<' + argument + ">(\\d+)").match(request.body).captured(1).toInt();
        };
        const QStringList page =
            entries.mid(number("StartingIndex"), std::min(number("RequestedCount"), pageSize));
        listing(didl(page.join("")), page.size(), entries.size()).send(socket);
    });
}

HttpResponse FakeMediaServer::listing(const QString &result, int returned, int total) const
{
    const QByteArray answer = envelope("BrowseResponse", "ContentDirectory",
                                       {{"Result", result},
                                        {"NumberReturned", QString::number(returned)},
                                        {"TotalMatches", QString::number(total)},
                                        {"UpdateID", "1"}});
    // The blanks follow the closing tag, so the answer grows without a change to its XML: 50
    // entries with 1,000 blanks each add 50,000 bytes.
    return {200, (speaksLatin1 ? QString(answer).toLatin1() : answer) +
                     QByteArray(returned * blanksPerEntry, ' ')};
}

void FakeMediaServer::sayGoodbye()
{
    // The timer stops first, or another "alive" would follow the goodbye.
    m_announcing.stop();
    notify("byebye");
}

void FakeMediaServer::notify(const QByteArray &kind)
{
    // The count moves only while hasTwoAddresses is set. The first announcement then names the
    // address with "?other", the second the plain one.
    const QByteArray address =
        web.url().toUtf8() + (hasTwoAddresses && ++m_announcements % 2 ? "?other" : "");
    m_socket.writeDatagram(
        "NOTIFY * HTTP/1.1\r\nHOST: 239.255.255.250:1900\r\nCACHE-CONTROL: max-age=1800\r\n"
        "LOCATION: " +
            address + "\r\nNT: " + mediaServerType + "\r\nNTS: ssdp:" + kind + "\r\nUSN: " + udn +
            "::" + mediaServerType + "\r\n\r\n",
        QHostAddress("239.255.255.250"), 1900);
}

QString didl(const QString &entries)
{
    return R"(<DIDL-Lite xmlns="urn:schemas-upnp-org:metadata-1-0/DIDL-Lite/" )"
           R"(xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:upnp="urn:schemas-upnp-org:metadata-1-0/upnp/">)" +
           entries + "</DIDL-Lite>";
}

HttpAnswer askBox(int port, const QByteArray &start, const QByteArray &body, QByteArrayList headers,
                  const QString &from)
{
    // A Host header from the caller goes out unchanged, which lets a test send a wrong one.
    if (!headers.join().contains("Host:"))
        headers << "Host: " + boxAddress.toUtf8() + ':' + QByteArray::number(port);
    // The box is asked to close the connection after its answer, since the wait below takes that
    // end as the sign that the answer is complete.
    headers << "Connection: close"
            << "Content-Length: " + QByteArray::number(body.size());
    QTcpSocket socket;
    if (!from.isEmpty())
        socket.bind(QHostAddress(from));
    socket.connectToHost(boxAddress, port);
    socket.write(start + " HTTP/1.1\r\n" + headers.join("\r\n") + "\r\n\r\n" + body);
    // A refused connection ends in the same state, but with nothing to read, and so gives status
    // 0.
    if (!waitUntil([&] { return socket.state() == QAbstractSocket::UnconnectedState; }) ||
        !socket.bytesAvailable())
        return {};
    const QByteArray text = socket.readAll();
    const int headSize = text.indexOf("\r\n\r\n") + 4;
    // The status stands after "HTTP/1.1 ", nine characters. The head keeps the blank line that
    // ends it.
    return {text.mid(9, 3).toInt(), text.left(headSize), text.mid(headSize)};
}

QString control(const QString &action, QMap<QString, QString> arguments, const QString &result)
{
    if (!arguments.contains("InstanceID"))
        arguments["InstanceID"] = "0";
    const HttpAnswer answer =
        askBox(54321, "POST /AVTransport/control", envelope(action, "AVTransport", arguments),
               {"SOAPAction: \"urn:schemas-upnp-org:service:AVTransport:1#" + action.toUtf8() + '"'});
    if (answer.status == 0)
        return "no answer";
    // Any status but 200 counts as a fault: an answer with errorCode 701 gives "701". An element
    // that isn't in the answer gives an empty string. The text stays escaped as it came.
    const QString element = answer.status == 200 ? result : "errorCode";
    return QRegularExpression('<' + element + ">([^<]*)").match(answer.body).captured(1);
}

testing::AssertionResult waitForTransportState(const QString &state)
{
    QString last;
    // Each try is a whole request with a wait of its own, and the time limit is checked only
    // between tries. The last answer is kept for the failure's message.
    if (waitUntil([&] { return (last = control("GetTransportInfo", {}, "CurrentTransportState")) == state; }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the state is " << qPrintable(last);
}

} // namespace velmo::test
