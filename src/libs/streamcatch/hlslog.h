#pragma once

#include <string>

enum HlsMsgLevel : int { HlsMsgFailure = 0, HlsMsgEndOfData = 1, HlsMsgProgress = 2 };

namespace velmo::hls {

/// Called on any thread.
using MessageSink = void (*)(HlsMsgLevel level, const char *text);

/// One for the whole process; null drops the messages.
void setMessageSink(MessageSink sink);
void log(HlsMsgLevel level, const std::string &text);

} // namespace velmo::hls
