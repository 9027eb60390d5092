/*
 * Copies and resets items and derives titles from URLs. Most values pass through setters that
 * signal only a real difference, so anything bound to the item follows a copy or a reset without
 * needless updates; the rest are assigned silently. Title and URL are linked by m_titleSet:
 * setTitle() raises it, and setUrl() consults it before touching the title.
 */
#include "mediaitem.h"

namespace velmo {

MediaItem::MediaItem(QObject *parent) : QObject(parent) {}

// The base is default-constructed because a QObject can't be copied; the assignment then fills in
// the values.
MediaItem::MediaItem(const MediaItem &other) : QObject()
{
    *this = other;
}

MediaItem &MediaItem::operator=(const MediaItem &other)
{
    m_titleSet = other.m_titleSet;
    setTitle(other.m_title);
    setSubtitle(other.m_subtitle);
    setArtist(other.m_artist);
    setAlbum(other.m_album);
    setIconUrl(other.m_iconUrl);
    setUrl(other.m_url);
    setThumbsUrl(other.m_thumbsUrl);
    setContentType(other.m_contentType);
    setUserAgent(other.m_userAgent);
    setSourceType(other.m_sourceType);
    setAutoMediaWindow(other.m_autoMediaWindow);
    setSuppressErrors(other.m_suppressErrors);
    setNoLoadingAnim(other.m_noLoadingAnim);
    setDuration(other.m_duration);
    setStartPosition(other.m_startPosition);
    m_autoLoad = other.m_autoLoad;
    m_yields = other.m_yields;
    m_autoPlay = other.m_autoPlay;
    m_syncMode = other.m_syncMode;
    m_zuvadAR = other.m_zuvadAR;
    m_startPositionPCNT = other.m_startPositionPCNT;
    m_isEdta = other.m_isEdta;
    m_recordingId = other.m_recordingId;
    setPlayerWindow(other.m_playerWindow);
    m_trickPlay = other.m_trickPlay;
    return *this;
}

void MediaItem::reset()
{
    m_titleSet = false;
    setSourceType(LocalSource::SOURCE_TYPE_UNKNOWN);
    setTitle({});
    setSubtitle({});
    setArtist({});
    setAlbum({});
    setIconUrl({});
    setUrl({});
    setThumbsUrl({});
    setContentType({});
    setUserAgent({});
    setAutoMediaWindow(true);
    setSuppressErrors(false);
    setNoLoadingAnim(false);
    setDuration(0);
    setStartPosition(0);
    m_autoLoad = true;
    m_yields = false;
    m_autoPlay = true;
    m_syncMode = false;
    m_startPositionPCNT = 0;
    m_zuvadAR = false;
    m_isEdta = false;
    m_recordingId.clear();
    m_trickPlay = false;
}

void MediaItem::setTitle(const QString &value)
{
    // Setting the text that is already there leaves the flag alone.
    if (value != m_title)
        m_titleSet = true;
    change(m_title, value, &MediaItem::titleChanged);
}

void MediaItem::setUrl(const QUrl &value)
{
    // Stored and signalled first, so a receiver of urlChanged still sees the old title.
    change(m_url, value, &MediaItem::urlChanged);
    if (m_titleSet || value.scheme() == "http" || value.scheme() == "https")
        return;
    setTitleFromUrl(value);
    // setTitleFromUrl() goes through setTitle(), which raises the flag. Lowering it again lets the
    // next URL replace the derived title.
    m_titleSet = false;
}

void MediaItem::setTitleFromUrl(const QUrl &url)
{
    const QString text = decodedText(url);
    // "/media/film.ts" gives "film.ts". Text that ends with a slash or has none leaves the title
    // unchanged.
    if (text.contains('/') && !text.endsWith('/'))
        setTitle(text.section('/', -1));
}

void MediaItem::setPlayerWindow(const QVariant &value)
{
    // Not compared with the old value, so every call signals, including those from an assignment.
    m_playerWindow = value;
    emit playerWindowChanged();
}

QString decodedText(const QUrl &url)
{
    // The escaped bytes are decoded as UTF-8, so "%C3%A4" becomes a single letter.
    return QUrl::fromPercentEncoding(url.toEncoded());
}

} // namespace velmo

#include "moc_mediaitem.cpp"
