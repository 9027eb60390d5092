#pragma once

#include <QObject>
#include <QVariantMap>

#include <sys/types.h>

class QSocketNotifier;

namespace velmo {

/// Our end of the two datagram sockets through which `velmo-browser` takes commands and reports back, one
/// JSON object in each datagram. Owned by its OperaWebView; lives on the GUI thread and never waits.
class BrowserChannel : public QObject {
    Q_OBJECT

public:
    static constexpr char browserPath[] = "/tmp/velmo-browser-socket.sock";
    static constexpr char ownPath[] = "/tmp/velmo-browser-my-socket.sock";

    /// Takes the path over from an older channel. Without a socket it sends and hears nothing.
    BrowserChannel() { createMySocket(); }
    ~BrowserChannel() override { closeMySocket(); }

    /// False when the command is lost: no browser listens, or it has not read those before.
    bool send(const QString &cmd, const QVariantMap &args = {});

signals:
    void loadComplete(bool success);
    void videoStatus(bool playing);
    /// Whether the remote's next Back ends the browser.
    void backLeaves(bool leaves);

private:
    bool createMySocket();
    void closeMySocket();
    void hasDataFromBrowser();

    int m_socket = -1;
    /// Of the file that this channel has bound.
    ino_t m_inode = 0;
    QSocketNotifier *m_notifier = nullptr;
};

} // namespace velmo
