#pragma once

#include <QObject>

class QNetworkAccessManager;
class QNetworkReply;

namespace velmo {

namespace json {
class Value;
}
class NetworkAccessManagerFactory;

/// Sends the requests to the maker's HTTP API. Owned by the application; lives on the GUI thread, and so do
/// the replies, which the caller releases with deleteLater(), and which fail after a minute at the latest. A
/// call from another thread waits for the GUI thread, and its reply may finish at any moment: who wants the
/// answer asks from the GUI thread.
class ServerComm : public QObject {
    Q_OBJECT

public:
    explicit ServerComm(NetworkAccessManagerFactory *factory, QObject *parent = nullptr);

    /// An answer of more bytes fails before it is whole. The GUI thread parses this many without a noticeable
    /// pause.
    static constexpr qint64 longestAnswer = 64 << 10;

    QNetworkReply *get(const QString &url, bool saveToCache, qint64 mostBytes = longestAnswer);
    QNetworkReply *post(const QString &url, const json::Value &json);

    /// The GET that follows a finished reply's redirect. Null when the reply is the last answer: it is no
    /// redirect, or one that leads away from http and https, or the eleventh in a row.
    static QNetworkReply *handleGetRedirect(QNetworkReply *reply);

private:
    /// Made with the first request: Qt takes some time over it, and the interface is to come up first.
    QNetworkAccessManager *manager();

    NetworkAccessManagerFactory *m_factory;
    QNetworkAccessManager *m_manager = nullptr;
};

} // namespace velmo
