#include "hlslog.h"

#include <atomic>

namespace velmo::hls {

namespace {

std::atomic<MessageSink> g_sink{nullptr};

} // namespace

void setMessageSink(MessageSink sink)
{
    g_sink = sink;
}

void log(HlsMsgLevel level, const std::string &text)
{
    if (const MessageSink sink = g_sink)
        sink(level, text.c_str());
}

} // namespace velmo::hls
