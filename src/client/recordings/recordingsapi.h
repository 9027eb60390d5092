#pragma once

#include <QString>

namespace velmo {

namespace json {
class Value;
}

/// What the box tells the maker's server about recordings. GUI thread only.
namespace RecordingsApi {

/// The name, a recording's id for one, becomes a single segment of the path, whatever it holds.
QString addressOf(const QString &name);
/// A failure is logged, and nothing is tried again.
void post(const QString &address, const json::Value &body);

} // namespace RecordingsApi

} // namespace velmo
