#pragma once

/// What nearly every test needs: GoogleTest, readable Qt values in its messages, waiting, and files.

#include <QByteArray>
#include <QString>
#include <QVariant>

#include <gmock/gmock.h>

#include <chrono>
#include <functional>
#include <memory>

void PrintTo(const QString &text, std::ostream *out);
void PrintTo(const QByteArray &bytes, std::ostream *out);
void PrintTo(const QVariant &variant, std::ostream *out);

namespace velmo::test {

using namespace std::chrono_literals;

/// How long a test waits for what must come, on a machine that may be busy with much else. Only a test that
/// fails takes so long.
constexpr std::chrono::milliseconds patience = 60s;

/// Runs the event loop until the condition holds; false when the time ran out first.
[[nodiscard]] bool waitUntil(const std::function<bool()> &condition,
                             std::chrono::milliseconds limit = patience);
/// Runs the event loop for a while, to show that something does not happen.
void runFor(std::chrono::milliseconds time);

/// Empty when the file can't be read.
QByteArray readFile(const QString &path);
/// Makes the folders on the way.
void writeFile(const QString &path, const QByteArray &content);

/// Leaves no room in this folder for as long as the result lives. Refuses unless it is a disk of its own,
/// which tools/box makes with --disk: it would fill the PC's.
[[nodiscard]] std::shared_ptr<void> fillDisk(const QString &folder);

} // namespace velmo::test
