#pragma once

/// This test program stands in for the engine's input and navigation calls, and for the hosts' log.

#include <support/testing.h>

#include <QStringList>

namespace velmo::test {

/// The engine's calls since the last look, such as "key 0 97 2".
QStringList engineCalls();
/// Likewise the lines of the log.
QStringList logLines();

} // namespace velmo::test
