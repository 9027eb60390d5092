#pragma once

#include "localsource.h"

#include <QHash>

namespace velmo {

/// File extensions and their MIME types, which decide what the box offers to play. A plain value.
class MediaTypeTable {
public:
    /// Reads lines of a MIME type, tabs, and extensions separated by blanks. Empty when the file is missing.
    static MediaTypeTable load(const QString &path);

    LocalSource::MediaType mediaTypeOf(const QString &fileName) const;
    /// An unknown, empty type may be anything.
    bool acceptsContentType(const QString &contentType) const;
    /// Which of a media server's addresses for an item the player gets. Sets the item's `playable`.
    QUrl chooseBestUrl(LocalSource *source) const;

private:
    QHash<QString, QString> m_mimeTypes;
};

} // namespace velmo
