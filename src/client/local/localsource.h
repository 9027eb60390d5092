#pragma once

#include <QDateTime>
#include <QObject>
#include <QUrl>

#include <memory>

namespace velmo {

/// One entry of the media browser: a stick, a media server, a folder or a file. Lives on the GUI thread.
/// An entry made by create() lives as long as anybody holds a share of it, which weak_from_this() gives.
class LocalSource : public QObject, public std::enable_shared_from_this<LocalSource> {
    Q_OBJECT
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QUrl url MEMBER url CONSTANT)
    Q_PROPERTY(QString virtualUrl MEMBER virtualUrl CONSTANT)
    Q_PROPERTY(QString mountPoint MEMBER mountPoint CONSTANT)
    Q_PROPERTY(QString path MEMBER path CONSTANT)
    Q_PROPERTY(QString pathLabel MEMBER pathLabel CONSTANT)
    Q_PROPERTY(SourceType type MEMBER type CONSTANT)
    Q_PROPERTY(QString typeText MEMBER typeText CONSTANT)
    Q_PROPERTY(bool isFolder MEMBER isFolder CONSTANT)
    Q_PROPERTY(MediaType mediaType MEMBER mediaType CONSTANT)
    Q_PROPERTY(QDateTime lastModified MEMBER lastModified CONSTANT)
    Q_PROPERTY(QString contentType MEMBER contentType CONSTANT)
    Q_PROPERTY(bool playable READ isPlayable)

public:
    enum SourceType {
        SOURCE_TYPE_USB,
        SOURCE_TYPE_DLNA,
        SOURCE_TYPE_AIRPLAY,
        SOURCE_TYPE_DMR,
        SOURCE_TYPE_UNKNOWN
    };
    Q_ENUM(SourceType)
    enum MediaType { MediaTypeUnknown, MediaTypeVideo, MediaTypeAudio, MediaTypePicture };
    Q_ENUM(MediaType)

    /// QML never takes an entry over, even one without a parent.
    explicit LocalSource(QObject *parent = nullptr);
    /// A shared entry, which the event loop deletes after its last share has gone.
    static std::shared_ptr<LocalSource> create();

    /// Copies what describes a folder.
    void cloneFrom(const LocalSource &other);
    /// Makes the URL of a local file, whatever characters its path holds.
    void setLocalUrl(const QString &localPath);
    bool isPlayable() const { return playable; }

    QString name;
    /// Where the item is read: a path without a scheme, or the address that its server named.
    QUrl url;
    /// "USB:///path" or "DLNA://uuid:server/object". Text, since QUrl would change or refuse it.
    QString virtualUrl;
    /// The stick's mount path or the server's UDN.
    QString mountPoint;
    /// The local path, or the server's name and the titles of the containers; "/" for the list of sources.
    QString path;
    /// The path as the user sees it.
    QString pathLabel;
    SourceType type = SOURCE_TYPE_UNKNOWN;
    /// "USB" or "DLNA".
    QString typeText;
    bool isFolder = false;
    MediaType mediaType = MediaTypeUnknown;
    QDateTime lastModified;
    /// Wildcard patterns for the names that a listing of this folder shows.
    QStringList nameFilters;

    // What only a media server tells.
    QString contentType;
    qint64 size = 0;
    /// Milliseconds.
    quint32 duration = 0;
    /// Empty for the server's root container.
    QString objectId;
    QList<QUrl> alternativeUrls;
    bool playable = true;
};

using LocalSourcePtr = std::shared_ptr<LocalSource>;
using LocalSources = QVector<LocalSourcePtr>;

} // namespace velmo
