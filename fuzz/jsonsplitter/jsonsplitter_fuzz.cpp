// What a phone sends, cut into pieces whose length is the first byte, and read as requests.

#include <rpcline/jsonrequest.h>
#include <rpcline/jsonsplitter.h>

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    const QByteArray bytes(data, int(size));
    const int piece = size ? 1 + uchar(data[0]) : 1;
    velmo::JsonSplitter splitter;
    for (int at = 1; at < bytes.size(); at += piece) {
        splitter.append(bytes.mid(at, piece));
        while (const auto text = splitter.take())
            velmo::JsonRequest{*text};
    }
    return 0;
}
