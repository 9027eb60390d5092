// JSON from the maker's server, from phones and in files: what is read and written reads the same again.

#include <kvtree/json.h>

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    using namespace velmo::json;
    Value value, again;
    if (!Reader().parse(QByteArray(data, int(size)), value))
        return 0;
    for (const QString &text : {FastWriter().write(value), StyledWriter().write(value)}) {
        if (!Reader().parse(text, again) || again != value)
            std::abort();
    }
    value.toQVariant();
    return 0;
}
