/*
 * Exchanges JSON datagrams with the browser over two Unix socket files. Commands go from send()
 * straight to the browser's path; reports wake the notifier, and hasDataFromBrowser() turns each
 * into a signal. The descriptor is -1 whenever there is no socket, which send() and
 * closeMySocket() test. The inode of the bound file decides whether closing may remove it, because
 * a newer channel can have bound the same path.
 */
#include "browserchannel.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QSocketNotifier>
#include <QUrl>

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <utility>

namespace velmo {

namespace {

constexpr int maxReportBytes = 8192;

sockaddr_un addressOf(const char *path)
{
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // qstrncpy() ends the string with a zero even when it has to cut the path.
    qstrncpy(address.sun_path, path, sizeof address.sun_path);
    return address;
}

// Zero stands for a path that does not exist. lstat() looks at the entry itself and follows no
// link.
ino_t inodeOf(const char *path)
{
    struct stat status;
    return lstat(path, &status) == 0 ? status.st_ino : 0;
}

QByteArray encode(const QString &cmd, const QVariantMap &args)
{
    const json::Value command(QVariantMap{{"cmd", cmd}, {"args", args}});
    return command.toStyledString().toUtf8().replace('\n', "");
}

/// An address may carry a pairing code or a password, and keys spell out what is typed into a page.
QVariantMap forTheLog(QVariantMap args)
{
    // Changes a copy; the command that is sent keeps the real values.
    if (args.contains("url"))
        args["url"] = maskedUrl(args["url"].toString());
    if (args.contains("key"))
        args["key"] = "***";
    return args;
}

} // namespace

bool BrowserChannel::createMySocket()
{
    m_socket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (m_socket < 0) {
        logError() << "Cannot open socket:" << std::strerror(errno);
        return false;
    }

    // The file takes its mode from the socket.
    fchmod(m_socket, S_IRUSR | S_IWUSR);
    // bind() refuses a path that exists, even if the socket behind it has long been closed.
    unlink(ownPath);
    const sockaddr_un address = addressOf(ownPath);
    if (bind(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0) {
        logError() << "Cannot bind socket:" << std::strerror(errno);
        close(std::exchange(m_socket, -1));
        return false;
    }
    m_inode = inodeOf(ownPath);

    m_notifier = new QSocketNotifier(m_socket, QSocketNotifier::Read, this);
    connect(m_notifier, &QSocketNotifier::activated, this, &BrowserChannel::hasDataFromBrowser);
    return true;
}

void BrowserChannel::closeMySocket()
{
    if (m_socket < 0)
        return;
    // If channel A binds, B replaces the file and A then closes, the inodes differ and B's file
    // stays.
    if (inodeOf(ownPath) == m_inode)
        unlink(ownPath);
    // The notifier goes before the descriptor is closed, since the system may give the same number
    // to another file at once.
    delete std::exchange(m_notifier, nullptr);
    close(std::exchange(m_socket, -1));
}

bool BrowserChannel::send(const QString &cmd, const QVariantMap &args)
{
    if (m_socket < 0)
        return false;
    const QByteArray text = encode(cmd, args);
    const sockaddr_un address = addressOf(browserPath);
    // The socket does not block: with no listener or a full queue this gives -1, which can't equal
    // the size below.
    const ssize_t sent = sendto(m_socket, text.constData(), text.size(), 0,
                                reinterpret_cast<const sockaddr *>(&address), sizeof address);
    logDebug() << "wrote" << sent << "bytes to pipe, cmd was" << encode(cmd, forTheLog(args)).constData()
               << text.size();
    return sent == text.size();
}

void BrowserChannel::hasDataFromBrowser()
{
    logInfo() << "data from browser available";
    // The extra byte stays zero, so a report of the full 8192 bytes is still a terminated string.
    // A longer one is cut.
    char text[maxReportBytes + 1] = {};
    sockaddr_un sender{};
    socklen_t senderSize = sizeof sender;
    if (recvfrom(m_socket, text, maxReportBytes, 0, reinterpret_cast<sockaddr *>(&sender), &senderSize) < 0) {
        logError() << "no data received from browser";
        return;
    }
    // Drops datagrams whose sender is not bound to the browser's path; a sender without a name
    // leaves this path empty.
    if (std::strncmp(sender.sun_path, browserPath, sizeof sender.sun_path) != 0)
        return;

    json::Value report;
    if (!json::Reader().parse(text, report) || !report.isObject()) {
        logError() << "error parsing response of server:" << QString(text);
        return;
    }
    logInfo() << "got cmd from browser" << report.toStyledString();
    // One report gives at most one signal: the first of the three keys that holds a boolean wins.
    if (const json::Value loaded = report.get("LoadComplete"); loaded.isBool())
        emit loadComplete(loaded.asBool());
    else if (const json::Value playing = report.get("VideoIsPlaying"); playing.isBool())
        emit videoStatus(playing.asBool());
    else if (const json::Value leaves = report.get("BackLeaves"); leaves.isBool())
        emit backLeaves(leaves.asBool());
}

} // namespace velmo

#include "moc_browserchannel.cpp"
