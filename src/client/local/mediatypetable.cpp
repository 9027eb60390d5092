/*
 * Maps file extensions to MIME types, and uses them to tell the kind of a file and to pick the
 * address at which a server's item is played. load() fills the table and the const methods just
 * look things up in it. chooseBestUrl() also writes to the item it is given.
 */
#include "mediatypetable.h"

#include <basekit/logger.h>

#include <QFile>

namespace velmo {
namespace {

// "film.part1.mkv" gives "mkv", and a name without a dot gives an empty text.
QString suffixOf(const QString &fileName)
{
    const int dot = fileName.lastIndexOf('.');
    return dot < 0 ? QString() : fileName.mid(dot + 1);
}

/// Works on the encoded query, so that its other items reach the server as it wrote them.
QUrl withoutFormatId(QUrl url)
{
    QStringList items = url.query(QUrl::FullyEncoded).split('&');
    const auto isFormatId = [](const QString &item) { return item.section('=', 0, 0) == "formatID"; };
    items.erase(std::remove_if(items.begin(), items.end(), isFormatId), items.end());
    const QString query = items.join('&');
    // A null query takes the "?" away as well, where one that is merely empty would leave it at
    // the end of the URL.
    url.setQuery(query.isEmpty() ? QString() : query);
    return url;
}

} // namespace

MediaTypeTable MediaTypeTable::load(const QString &path)
{
    MediaTypeTable table;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        logError() << "could not read" << path;
        return table;
    }
    while (!file.atEnd()) {
        const QString line = QString::fromLatin1(file.readLine().constData());
        // Several tabs in a row count as one separator. A type that is listed without extensions
        // yields a single field and is skipped below.
        const QStringList fields = line.split('\t', Qt::SkipEmptyParts);
        if (line.startsWith('#') || fields.size() < 2)
            continue;
        // Trimming takes the line break off the last extension. If an extension appears twice, the
        // later line wins.
        for (const QString &extension : fields[1].split(' '))
            table.m_mimeTypes.insert(extension.trimmed(), fields[0]);
    }
    return table;
}

LocalSource::MediaType MediaTypeTable::mediaTypeOf(const QString &fileName) const
{
    // The name is lowered but the table's keys are not, so the file has to list its extensions in
    // lower case. "Film.MKV" is looked up as "mkv".
    const QString mimeType = m_mimeTypes.value(suffixOf(fileName).toLower());
    if (mimeType.startsWith("video"))
        return LocalSource::MediaTypeVideo;
    if (mimeType.startsWith("audio"))
        return LocalSource::MediaTypeAudio;
    if (mimeType.startsWith("image"))
        return LocalSource::MediaTypePicture;
    return LocalSource::MediaTypeUnknown;
}

// Searches the types and not the extensions, hence the walk through the table. An empty table
// accepts nothing.
bool MediaTypeTable::acceptsContentType(const QString &contentType) const
{
    return std::any_of(m_mimeTypes.begin(), m_mimeTypes.end(), [&](const QString &mimeType) {
        return contentType.isEmpty() || mimeType.compare(contentType, Qt::CaseInsensitive) == 0;
    });
}

// Takes the last usable address with a known extension, unless one of the preferred type ends the
// search earlier. With mpg listed as video/mpeg, the video addresses a.mp4, a.mpg and a.avi give
// a.mpg. If none qualifies, the item's own URL remains.
QUrl MediaTypeTable::chooseBestUrl(LocalSource *source) const
{
    logInfo() << "choose best url";
    const QString preferredType = source->mediaType == LocalSource::MediaTypeVideo   ? "video/mpeg"
                                  : source->mediaType == LocalSource::MediaTypeAudio ? "audio/mpeg"
                                                                                     : "";
    QUrl best = source->url;
    source->playable = false;
    for (const QUrl &url : qAsConst(source->alternativeUrls)) {
        logDebug() << "checking url" << url << source->contentType;
        if (url.isEmpty() || url.scheme() == "rtsp" || !acceptsContentType(source->contentType))
            continue;
        // Set before the extension is looked at: an address with an unknown one makes the item
        // playable, but is not chosen itself.
        source->playable = true;

        const QString mimeType = m_mimeTypes.value(suffixOf(url.fileName()));
        if (mimeType.isEmpty())
            continue;
        // A picture keeps its own URL. The search was just to find out whether it can be shown.
        if (source->mediaType == LocalSource::MediaTypePicture)
            break;
        best = url;
        if (mimeType == preferredType)
            break;
    }
    return withoutFormatId(best);
}

} // namespace velmo
