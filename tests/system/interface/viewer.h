#pragma once

#include <television.h>

#include <optional>

namespace velmo::test {

/// Keys to press, and the page that is on top afterwards. A name in brackets among the keys stands for the
/// arrows that lead to that entry of the menu or list that has the focus: "[Sound] Right [Button sounds]
/// Select".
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

    /// The stand-alone network is up at once; the box's own takes a second, and follows `tvctl cable` and
    /// `wifi`.
    enum Network { StandAlone, OfTheBox };

    explicit Viewer(const QStringList &clientArguments = {}, Network network = StandAlone);
    ~Viewer();

    [[nodiscard]] testing::AssertionResult sees(const QString &page);
    [[nodiscard]] testing::AssertionResult walks(const QList<Step> &steps);
    /// Moves the focus to the entry with that text, or for a button without one, with that icon.
    [[nodiscard]] testing::AssertionResult reaches(const QString &name);
    /// Opens the media page, then the only stick, and waits for its listing.
    [[nodiscard]] testing::AssertionResult opensStick();
    /// Kills the client, as a power cut would, or ends it in good order, and starts it again.
    void restartClient(int signal = SIGKILL);

    /// What QML says of this file is expected.
    void excuse(const QString &file) { m_excused = file; }

    Program &client() { return *m_client; }
    Program &server() { return m_server; }

private:
    QStringList pagesShown();
    /// The last line of the skin's FocusLog; empty until that has spoken of the page on top.
    QVariantMap focus();
    void expectNoComplaints();

    const QStringList m_command;
    Server m_server;
    std::optional<Program> m_client;
    QString m_excused;
    bool m_pictureSeen = false;
};

/// Until a file of /.velmo holds the value at a dotted key.
[[nodiscard]] bool waitForSetting(const QString &file, const QString &key, const QVariant &value);

} // namespace velmo::test
