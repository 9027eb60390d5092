// Any bytes as a web server's answer to the player.

#include "../support/peer.h"
#include "httpresponseheader.h"

#include <streamcatch/httpclient.h>

#include <mutex>

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    static std::mutex mutex;
    static std::string answer;
    // One server lasts for all inputs and gives out a copy of the current answer. The lock keeps
    // it from reading while the next input is being stored.
    static const velmo::fuzz::Server server([](const std::string &) {
        const std::lock_guard lock(mutex);
        return answer;
    });
    {
        const std::lock_guard lock(mutex);
        answer.assign(data, size);
    }

    velmo::HttpClient client({}, [] { return false; });
    // The same bytes answer both a request from the start and one from position 100, whether or
    // not they fit the range.
    for (const uint64_t from : {0, 100}) {
        client.get(server.url(), {from, 1000});
        while (client.isRunning())
            client.receive();
        const velmo::HttpResponseHeader header(QString::fromStdString(client.response().head));
        header.value("Content-Type");
    }
    return 0;
}
