// What a web process sends its host: whatever reads as a message is written as the same bytes again.

#include <base/message.h>

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    using namespace velmo::web;
    const std::string_view bytes(data, size);
    if (const std::optional<Message> message = Message::decode(bytes)) {
        if (message->encode() != bytes)
            std::abort();
        for (Arguments arguments(message->fields); !arguments.atEnd();)
            arguments.integer();
    }
    return 0;
}
