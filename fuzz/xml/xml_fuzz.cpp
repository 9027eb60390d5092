// XML from servers and controllers, and once more as a text of 64 KB, which must not take long.

#include <basekit/xmlutils.h>

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    const QString text = QString::fromUtf8(data, int(size));
    velmo::XmlUtils::toJson(text);
    if (text.isEmpty())
        return 0;
    const QString repeated = text.repeated(65536 / text.size());
    velmo::XmlUtils::toVariant("<a>" + repeated + "</a>");
    velmo::XmlUtils::unprotect(repeated);
    return 0;
}
