#pragma once

#include <QString>

namespace velmo {

namespace json {
class Value;
}

/// The addresses of the two pictures that the server gives a recording or a show.
struct Thumbnails {
    QString horizontal, vertical;

    /// The server may leave "http://" out.
    static QString withScheme(const QString &address);

    /// From a list of {"orientation", "url"}: the first horizontal one and the last vertical one. False when
    /// it has stopped at an entry that is no object.
    bool read(const json::Value &list);
};

} // namespace velmo
