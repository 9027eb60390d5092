#pragma once

#include "stream.h"

#include <http/httpserver.h>

#include <QPointer>
#include <QTimer>

namespace velmo::adapter {

/// Holds one word, by which a running adapter is steered: "alert", "outage", "stall" or "normal".
constexpr char conditionFile[] = "/tmp/tuning-adapter.condition";

/// A cable operator's tuning adapter: a media server with one item, a stream whose channel the action "Tune"
/// changes. Its channels are those that the air has on cable when it starts, numbered from 2.
class Adapter {
public:
    /// Throws a std::exception when it can't listen there, or has no channel to show.
    explicit Adapter(const QHostAddress &address);

    QString udn() const;
    QString descriptionUrl() const { return url("/device.xml"); }

private:
    using Arguments = QMap<QString, QString>;

    QString url(const QString &path) const;
    void answer(const HttpRequest &request, QTcpSocket *socket);
    void openStream(QTcpSocket *socket);
    HttpResponse act(const HttpRequest &request);
    QString browse(const Arguments &arguments) const;
    HttpResponse tune(int connectionId, unsigned number);
    void flow();

    /// Each one's programme number is its channel number.
    std::map<unsigned, air::Channel> m_channels;
    /// What a new connection begins with: the last channel that had a picture.
    air::Channel m_latest;
    air::Channel m_alert;
    QByteArray m_condition;
    QMap<int, QPointer<Stream>> m_streams;
    int m_lastConnectionId = 0;
    HttpServer m_server;
    QTimer m_clock;
};

} // namespace velmo::adapter
