#pragma once

#include "local/localsource.h"

#include <QObject>
#include <QUrl>
#include <QVariant>

namespace velmo {

/// One thing to play: where it is, how to open it and what to show about it.
/// An item has no lock and is used by one thread; it reaches another as a copy.
class MediaItem : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString artist READ artist WRITE setArtist NOTIFY artistChanged)
    Q_PROPERTY(QString album READ album WRITE setAlbum NOTIFY albumChanged)
    Q_PROPERTY(QString title READ title WRITE setTitle NOTIFY titleChanged)
    Q_PROPERTY(QString subtitle READ subtitle WRITE setSubtitle NOTIFY subtitleChanged)
    Q_PROPERTY(QUrl iconUrl READ iconUrl WRITE setIconUrl NOTIFY iconUrlChanged)
    Q_PROPERTY(QUrl url READ url WRITE setUrl NOTIFY urlChanged)
    Q_PROPERTY(QUrl thumbsUrl READ thumbsUrl WRITE setThumbsUrl NOTIFY thumbsUrlChanged)
    Q_PROPERTY(QString contentType READ contentType WRITE setContentType NOTIFY contentTypeChanged)
    Q_PROPERTY(QString userAgent READ userAgent WRITE setUserAgent NOTIFY userAgentChanged)
    Q_PROPERTY(
        bool autoMediaWindow READ autoMediaWindow WRITE setAutoMediaWindow NOTIFY autoMediaWindowChanged)
    Q_PROPERTY(bool suppressErrors READ suppressErrors WRITE setSuppressErrors NOTIFY suppressErrorsChanged)
    Q_PROPERTY(bool noLoadingAnim READ noLoadingAnim WRITE setNoLoadingAnim NOTIFY noLoadingAnimChanged)
    Q_PROPERTY(qint64 duration READ duration WRITE setDuration NOTIFY durationChanged)
    Q_PROPERTY(qint64 startPosition READ startPosition WRITE setStartPosition NOTIFY startPositionChanged)
    Q_PROPERTY(float startPositionPCNT READ startPositionPCNT WRITE setStartPositionPCNT)
    Q_PROPERTY(bool autoPlay READ autoPlay WRITE setAutoPlay)
    Q_PROPERTY(bool autoLoad READ autoLoad WRITE setAutoLoad)
    Q_PROPERTY(bool syncMode READ syncMode WRITE setSyncMode)
    Q_PROPERTY(bool zuvadAR READ zuvadAR WRITE setZuvadAR NOTIFY zuvadARChanged)
    Q_PROPERTY(bool trickPlay READ trickPlay WRITE setTrickPlay NOTIFY trickPlayChanged)
    Q_PROPERTY(QString clientName READ clientName CONSTANT)
    Q_PROPERTY(QString recordingId READ recordingId WRITE setRecordingId NOTIFY recordingIdChanged)
    Q_PROPERTY(QVariant playerWindow READ playerWindow WRITE setPlayerWindow NOTIFY playerWindowChanged)
    Q_PROPERTY(bool live READ isLive)

public:
    explicit MediaItem(QObject *parent = nullptr);
    /// The copy has no parent.
    MediaItem(const MediaItem &other);
    /// Announces each property that differs.
    MediaItem &operator=(const MediaItem &other);

    /// Back to the defaults, except playerWindow. Emptying a title counts as setting one.
    Q_INVOKABLE void reset();

    QString artist() const { return m_artist; }
    void setArtist(const QString &value) { change(m_artist, value, &MediaItem::artistChanged); }
    QString album() const { return m_album; }
    void setAlbum(const QString &value) { change(m_album, value, &MediaItem::albumChanged); }
    /// Without an explicit title, one is derived from every URL but a web address.
    QString title() const { return m_title; }
    void setTitle(const QString &value);
    QString subtitle() const { return m_subtitle; }
    void setSubtitle(const QString &value) { change(m_subtitle, value, &MediaItem::subtitleChanged); }
    QUrl iconUrl() const { return m_iconUrl; }
    void setIconUrl(const QUrl &value) { change(m_iconUrl, value, &MediaItem::iconUrlChanged); }
    QUrl url() const { return m_url; }
    void setUrl(const QUrl &value);
    QUrl thumbsUrl() const { return m_thumbsUrl; }
    void setThumbsUrl(const QUrl &value) { change(m_thumbsUrl, value, &MediaItem::thumbsUrlChanged); }
    /// The MIME type.
    QString contentType() const { return m_contentType; }
    void setContentType(const QString &value)
    {
        change(m_contentType, value, &MediaItem::contentTypeChanged);
    }
    QString userAgent() const { return m_userAgent; }
    void setUserAgent(const QString &value) { change(m_userAgent, value, &MediaItem::userAgentChanged); }
    bool autoMediaWindow() const { return m_autoMediaWindow; }
    void setAutoMediaWindow(bool value)
    {
        change(m_autoMediaWindow, value, &MediaItem::autoMediaWindowChanged);
    }
    bool suppressErrors() const { return m_suppressErrors; }
    void setSuppressErrors(bool value) { change(m_suppressErrors, value, &MediaItem::suppressErrorsChanged); }
    bool noLoadingAnim() const { return m_noLoadingAnim; }
    void setNoLoadingAnim(bool value) { change(m_noLoadingAnim, value, &MediaItem::noLoadingAnimChanged); }
    /// Milliseconds; 0 when unknown.
    qint64 duration() const { return m_duration; }
    void setDuration(qint64 value) { change(m_duration, value, &MediaItem::durationChanged); }
    /// Milliseconds.
    qint64 startPosition() const { return m_startPosition; }
    void setStartPosition(qint64 value) { change(m_startPosition, value, &MediaItem::startPositionChanged); }
    /// A fraction of the duration (0.5 is half), used when startPosition is 0.
    float startPositionPCNT() const { return m_startPositionPCNT; }
    void setStartPositionPCNT(float value) { m_startPositionPCNT = value; }
    /// Whether the item plays or stands paused once it is loaded.
    bool autoPlay() const { return m_autoPlay; }
    void setAutoPlay(bool value) { m_autoPlay = value; }
    /// The player ignores an item without it.
    bool autoLoad() const { return m_autoLoad; }
    void setAutoLoad(bool value) { m_autoLoad = value; }
    /// The player ignores the item while another one is loading.
    bool yields() const { return m_yields; }
    void setYields(bool value) { m_yields = value; }
    /// Opening the item returns only when it is loaded or has failed.
    bool syncMode() const { return m_syncMode; }
    void setSyncMode(bool value) { m_syncMode = value; }
    /// The item is a cloud recording.
    bool zuvadAR() const { return m_zuvadAR; }
    void setZuvadAR(bool value) { m_zuvadAR = value; }
    /// Thumbnails for seeking are available.
    bool trickPlay() const { return m_trickPlay; }
    void setTrickPlay(bool value) { m_trickPlay = value; }
    QString clientName() const { return {}; }
    QString recordingId() const { return m_recordingId; }
    void setRecordingId(const QString &value) { m_recordingId = value; }
    QVariant playerWindow() const { return m_playerWindow; }
    void setPlayerWindow(const QVariant &value);

    LocalSource::SourceType sourceType() const { return m_sourceType; }
    void setSourceType(LocalSource::SourceType value)
    {
        change(m_sourceType, value, &MediaItem::sourceTypeChanged);
    }
    /// Live TV, from a built-in tuner or from the tuning adapter.
    bool isLive() const { return m_isEdta || url().scheme() == "livetv"; }
    /// The item is the stream of the network tuning adapter.
    bool isEdta() const { return m_isEdta; }
    void setIsEdta(bool value) { m_isEdta = value; }

    /// Takes what follows the last "/" as the title.
    void setTitleFromUrl(const QUrl &url);
    /// Whether the title was given rather than derived from the URL.
    bool titleSet() const { return m_titleSet; }

signals:
    void artistChanged();
    void albumChanged();
    void titleChanged();
    void subtitleChanged();
    void iconUrlChanged();
    void urlChanged();
    void thumbsUrlChanged();
    void contentTypeChanged();
    void userAgentChanged();
    void autoMediaWindowChanged();
    void suppressErrorsChanged();
    void noLoadingAnimChanged();
    void durationChanged();
    void startPositionChanged();
    void zuvadARChanged();
    void trickPlayChanged();
    void recordingIdChanged();
    void playerWindowChanged();
    void sourceTypeChanged();

private:
    template <typename T>
    void change(T &member, const T &value, void (MediaItem::*changed)())
    {
        if (member == value)
            return;
        member = value;
        emit(this->*changed)();
    }

    QString m_artist;
    QString m_album;
    QString m_title;
    QString m_subtitle;
    QUrl m_iconUrl;
    QUrl m_url;
    QUrl m_thumbsUrl;
    QString m_contentType;
    QString m_userAgent;
    bool m_autoMediaWindow = true;
    bool m_suppressErrors = false;
    bool m_noLoadingAnim = false;
    qint64 m_duration = 0;
    qint64 m_startPosition = 0;
    float m_startPositionPCNT = 0;
    bool m_autoPlay = true;
    bool m_autoLoad = true;
    bool m_yields = false;
    bool m_syncMode = false;
    bool m_zuvadAR = false;
    bool m_trickPlay = false;
    QString m_recordingId;
    QVariant m_playerWindow;
    LocalSource::SourceType m_sourceType = LocalSource::SOURCE_TYPE_UNKNOWN;
    bool m_isEdta = false;
    bool m_titleSet = false;
};

/// The whole URL with nothing percent-encoded: for a URL made from a path, that path.
QString decodedText(const QUrl &url);

} // namespace velmo

Q_DECLARE_METATYPE(velmo::MediaItem)
