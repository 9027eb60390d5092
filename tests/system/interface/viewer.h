#pragma once

#include <television.h>

#include <optional>

namespace velmo::test {

/// Keys to press, and the page that is on top afterwards.
struct Step {
    QString keys;
    QString page;
};

/// Somebody in front of a running television, who sees from the log which page is on top.
/// Whatever QML complains of meanwhile fails the test.
class Viewer {
public:
    /// Makes the box one that has been set up; `more` are further members of its settings file.
    static void skipSetup(const QByteArray &more = {});

    explicit Viewer(const QStringList &clientArguments = {});
    ~Viewer();

    [[nodiscard]] testing::AssertionResult sees(const QString &page);
    [[nodiscard]] testing::AssertionResult walks(const QList<Step> &steps);
    /// Opens the media page, then the only stick, and waits for its listing.
    [[nodiscard]] testing::AssertionResult opensStick();
    /// Kills the client, as a power cut would, and starts it again.
    void restartClient();

    Program &client() { return *m_client; }

private:
    QStringList pagesShown();
    void expectNoComplaints();

    const QStringList m_command;
    Server m_server;
    std::optional<Program> m_client;
    bool m_pictureSeen = false;
};

/// Until a file of /.velmo holds the value at a dotted key.
[[nodiscard]] bool waitForSetting(const QString &file, const QString &key, const QVariant &value);

} // namespace velmo::test
