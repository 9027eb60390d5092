/*
 * Keeps a resource's attributes in a map from key to QVariant, where a missing entry means unset.
 * The getters convert an entry to its type, and the setters go through set(), which removes an
 * entry when given the unset value.
 */
#pragma once

#include <QMap>
#include <QSize>
#include <QUrl>
#include <QVariant>

namespace velmo {

/// The attributes of one media resource, as a value. A null text, 0 or the size (-1, -1) unsets one.
class MediaResource {
public:
    MediaResource() = default;
    // Enters both keys even for empty arguments, so isNull() is false afterwards.
    MediaResource(const QUrl &url, const QString &mimeType) : m_values{{Url, url}, {MimeType, mimeType}} {}

    bool isNull() const { return m_values.isEmpty(); }

    QUrl url() const { return m_values[Url].toUrl(); }
    QString mimeType() const { return m_values[MimeType].toString(); }
    QString language() const { return m_values[Language].toString(); }
    QString audioCodec() const { return m_values[AudioCodec].toString(); }
    QString videoCodec() const { return m_values[VideoCodec].toString(); }
    qint64 dataSize() const { return m_values[DataSize].toLongLong(); }
    int audioBitRate() const { return m_values[AudioBitRate].toInt(); }
    int videoBitRate() const { return m_values[VideoBitRate].toInt(); }
    int sampleRate() const { return m_values[SampleRate].toInt(); }
    int channelCount() const { return m_values[ChannelCount].toInt(); }
    // A missing entry converts to QSize(), which is (-1, -1), the same value that unsets it.
    QSize resolution() const { return m_values[Resolution].toSize(); }

    // Tests for null, not for empty: an empty text that is not null is stored.
    void setLanguage(const QString &language) { set(Language, language, !language.isNull()); }
    void setAudioCodec(const QString &codec) { set(AudioCodec, codec, !codec.isNull()); }
    void setVideoCodec(const QString &codec) { set(VideoCodec, codec, !codec.isNull()); }
    void setDataSize(qint64 size) { set(DataSize, size, size != 0); }
    void setAudioBitRate(int rate) { set(AudioBitRate, rate, rate != 0); }
    void setVideoBitRate(int rate) { set(VideoBitRate, rate, rate != 0); }
    void setSampleRate(int rate) { set(SampleRate, rate, rate != 0); }
    void setChannelCount(int count) { set(ChannelCount, count, count != 0); }
    void setResolution(const QSize &size) { set(Resolution, size, size != QSize(-1, -1)); }
    void setResolution(int width, int height) { setResolution(QSize(width, height)); }

    /// One-sided: attributes that only the other has are not compared.
    bool operator==(const MediaResource &other) const;
    // Order matters here as well. If a has only a URL and b has the same URL plus a language, a !=
    // b is false but b != a is true.
    bool operator!=(const MediaResource &other) const { return !(*this == other); }

private:
    enum Key {
        Url,
        MimeType,
        Language,
        AudioCodec,
        VideoCodec,
        DataSize,
        AudioBitRate,
        VideoBitRate,
        SampleRate,
        ChannelCount,
        Resolution
    };

    void set(Key key, const QVariant &value, bool present);

    // Reading a missing key of a const QMap returns a default value and inserts nothing.
    QMap<Key, QVariant> m_values;
};

} // namespace velmo
