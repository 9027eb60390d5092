#pragma once

#include <QStringList>
#include <QUrl>

namespace velmo {

/// An address that a server or a controller has named. Empty unless it leads to the network: they must not
/// reach the box's own files or its tuners.
inline QUrl networkUrl(const QString &text)
{
    const QUrl url(text.trimmed());
    return QStringList{"http", "https", "rtsp"}.contains(url.scheme()) && !url.host().isEmpty() ? url
                                                                                                : QUrl();
}

} // namespace velmo
