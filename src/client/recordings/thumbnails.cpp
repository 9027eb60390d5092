#include "thumbnails.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

namespace velmo {

QString Thumbnails::withScheme(const QString &address)
{
    const bool whole = address.isEmpty() || address.startsWith("http://") || address.startsWith("https://");
    return whole ? address : "http://" + address;
}

bool Thumbnails::read(const json::Value &list)
{
    // Anything but an array is taken as no pictures and is no failure.
    for (unsigned i = 0; list.isArray() && i < list.size(); ++i) {
        const json::Value entry = list.get(i);
        if (!entry.isObject()) {
            logError() << (entry.isNull() ? "Thumbnail is null" : "Thumbnail is not object");
            return false;
        }
        const QString orientation = entry.get("orientation").asQString();
        const QString address = withScheme(entry.get("url").asQString());
        // An empty address leaves the horizontal place open for the next entry.
        if (orientation == "horizontal" && horizontal.isEmpty())
            horizontal = address;
        else if (orientation == "vertical")
            vertical = address;
    }
    return true;
}

} // namespace velmo
