#pragma once

#include <QMap>
#include <QUdpSocket>
#include <QVariantMap>

namespace velmo::test {

/// Takes the place of `server` on its UDP port, and works while the test's event loop runs.
class FakeDisplayServer {
public:
    FakeDisplayServer();

    /// The answer to an action, by its name; a plain success where there is none.
    QMap<QString, QByteArray> answers;
    /// While set, requests are kept but not answered.
    bool hangs = false;

    void showMode(int resolution, const QByteArray &mode3d);
    /// Answers what has been kept, and all that follows.
    void resume();
    /// The requests with this action so far, without that member.
    QList<QVariantMap> requests(const QString &action) const { return m_requests.value(action); }

private:
    void serve();

    QUdpSocket m_socket;
    QMap<QString, QList<QVariantMap>> m_requests;
    QList<std::pair<QString, quint16>> m_unanswered;
};

} // namespace velmo::test
