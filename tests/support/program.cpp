/*
 * Runs a child process and gathers its merged output in m_output. Every wait polls isRunning() or
 * output() through waitUntil(), so an early end of the child also ends the wait.
 */
#include "program.h"

#include <csignal>
#include <iostream>

namespace velmo::test {

Program::Program(const QStringList &command, const QStringList &environment)
{
    QProcessEnvironment variables = QProcessEnvironment::systemEnvironment();
    // Only the first "=" divides: "A=b=c" sets A to "b=c".
    for (const QString &entry : environment)
        variables.insert(entry.section('=', 0, 0), entry.section('=', 1));
    m_process.setProcessEnvironment(variables);
    m_process.setProcessChannelMode(QProcess::MergedChannels);
    m_process.start(command.first(), command.mid(1));
    EXPECT_TRUE(m_process.waitForStarted()) << command.first().toStdString() << " did not start";
}

Program::~Program()
{
    // Leaks are looked for only when a program ends in good order.
    if (qEnvironmentVariableIsSet("LSAN_OPTIONS") && isRunning()) {
        signal(m_process.program() == "client" ? SIGINT : SIGTERM);
        m_process.waitForFinished(10000);
    }
    m_process.kill();
    m_process.waitForFinished();
    // Read after the end of the process, so that a report written while it exits is included.
    EXPECT_FALSE(output().contains("Sanitizer: ")) << "a sanitizer reported a fault";
    if (testing::Test::HasFailure())
        std::cout << "--- " << m_process.program().toStdString() << '\n' << m_output.toStdString() << "---\n";
}

QString Program::output()
{
    if (m_process.isOpen())
        m_output += m_process.readAll();
    return QString::fromUtf8(m_output);
}

bool Program::waitForOutput(const QString &text, std::chrono::milliseconds limit)
{
    // The wait also ends when the program does, so the second look decides, and catches text
    // printed just before the exit.
    return waitUntil([&] { return output().contains(text) || !isRunning(); }, limit) &&
           output().contains(text);
}

int Program::waitForExit(std::chrono::milliseconds limit)
{
    if (!waitUntil([this] { return !isRunning(); }, limit))
        return -1;
    // After a crash exitCode() is the signal's number on Unix: SIGKILL gives 9 + 128 = 137.
    return m_process.exitCode() + (m_process.exitStatus() == QProcess::CrashExit ? 128 : 0);
}

bool Program::isRunning()
{
    return m_process.state() != QProcess::NotRunning && !m_process.waitForFinished(0);
}

void Program::signal(int number)
{
    // The pid is 0 when nothing runs, and kill(0, ...) would signal the test's own process group.
    if (pid() > 0)
        ::kill(pid_t(pid()), number);
}

Outcome run(const QStringList &command, const QStringList &environment)
{
    Program program(command, environment);
    const int status = program.waitForExit(120s);
    return {status, program.output()};
}

} // namespace velmo::test
