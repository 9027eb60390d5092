#pragma once

#include "testing.h"

#include <QProcess>

namespace velmo::test {

/// A program that a test starts and that ends with this object. When the test has failed, or a
/// sanitizer spoke, its output is shown.
class Program {
public:
    /// The command's first word is looked up on PATH; environment entries read "NAME=value".
    explicit Program(const QStringList &command, const QStringList &environment = {});
    ~Program();

    /// Standard output and standard error so far.
    QString output();
    [[nodiscard]] bool waitForOutput(const QString &text, std::chrono::milliseconds limit = patience);
    /// The exit status as a shell gives it (128 + signal), or -1 when the program still runs.
    int waitForExit(std::chrono::milliseconds limit = patience);

    bool isRunning();
    void signal(int number);
    qint64 pid() const { return m_process.processId(); }

private:
    QProcess m_process;
    QByteArray m_output;
};

struct Outcome {
    int status;
    QString output;
};

/// Runs a program to its end, while the event loop goes on.
Outcome run(const QStringList &command, const QStringList &environment = {});

} // namespace velmo::test
