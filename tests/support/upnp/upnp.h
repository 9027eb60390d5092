#pragma once

/// Peers on the home network. They work while the test's event loop runs.

#include <support/program.h>
#include <support/webserver.h>

#include <QTimer>
#include <QUdpSocket>

namespace velmo::test {

/// Of the box in its private network.
inline const QString boxAddress = "198.51.100.10";

/// minidlna, serving a folder as it is on disk. It has read all of it when the constructor returns, and
/// answers searches; its own announcements don't reach the machine that it runs on.
class MiniDlna : public Program {
public:
    static constexpr char udn[] = "uuid:4d696e69-444c-164e-9d41-000000000001";

    explicit MiniDlna(const QString &folder);
};

/// A media server that answers as the test tells it, and keeps announcing itself.
class FakeMediaServer {
public:
    static constexpr char udn[] = "uuid:fake";

    /// It lists `action` as the one of its content directory. The name stands in its description as it is
    /// here.
    explicit FakeMediaServer(const QByteArray &action = "Browse", const QByteArray &name = "Fake &amp; Co");

    /// The answer to every Browse from now on: elements of DIDL-Lite, or with `wrapped` off a whole document.
    void holds(const QString &entries, bool wrapped = true);
    /// Gives these from the index asked for, never more than a page at once.
    void pages(const QStringList &entries, int pageSize);
    void sayGoodbye();

    /// Its announcements name two addresses by turns.
    bool hasTwoAddresses = false;
    /// So many blanks follow its answers for each entry.
    int blanksPerEntry = 0;
    /// It lists its entries in Latin-1, without saying so.
    bool speaksLatin1 = false;

    static constexpr char controlPath[] = "/ContentDirectory";
    /// What it answers at "/".
    QByteArray description;
    WebServer web{QUrl("http://" + boxAddress)};

private:
    HttpResponse listing(const QString &result, int returned, int total) const;
    void notify(const QByteArray &kind);

    QUdpSocket m_socket;
    QTimer m_announcing;
    int m_announcements = 0;
};

/// A whole document of these elements.
QString didl(const QString &entries);

struct HttpAnswer {
    /// 0 when none came.
    int status = 0;
    QByteArray head;
    QByteArray body;
};

/// Sends one request to a port of the box. `start` is its method and path; `from` makes it another host's.
HttpAnswer askBox(int port, const QByteArray &start, const QByteArray &body = {}, QByteArrayList headers = {},
                  const QString &from = {});

/// Calls an action of the box's renderer, and gives the text of the answer's element `result`; or the number
/// of its fault.
QString control(const QString &action, QMap<QString, QString> arguments = {}, const QString &result = {});
[[nodiscard]] testing::AssertionResult waitForTransportState(const QString &state);

} // namespace velmo::test
