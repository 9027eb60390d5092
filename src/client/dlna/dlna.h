#pragma once

#include "local/localsource.h"

#include <atomic>

struct BDlna_Dmp;
struct BUPnPRemoteDevice;

namespace velmo {

class MediaItem;

/// A media server on the home network.
struct DlnaDevice {
    /// The UDN.
    QString id;
    QString name;
    QString iconUrl;
};

/// An entry of a container on a media server.
struct DlnaFileInfo {
    QString title;
    QString objectId;
    bool isFolder = false;
    LocalSource::MediaType mediaType = LocalSource::MediaTypeUnknown;
};

/// The media servers of the home network. It does not search for any yet, so every server is unknown.
/// Owned by LocalMedia, on the GUI thread; browse() may be called from any thread.
class Dlna : public QObject {
    Q_OBJECT

public:
    static constexpr int unknownServerError = 16390;

    bool start();
    void stop();
    bool started() const { return m_started; }

    QList<DlnaDevice> devices() const;
    /// The kit's handles, for any thread; null while stopped, and for an unknown server. They change with
    /// every start(), and the kit refuses one that has gone stale: ask at each use.
    BDlna_Dmp *getDmpHandle() const { return nullptr; }
    BUPnPRemoteDevice *getDeviceHandle(const QString &) const { return nullptr; }
    /// Lists a container, the root container for an empty id. Waits for the server.
    QList<DlnaFileInfo> browse(const QString &udn, const QString &objectId);
    /// 0 after a browse() that succeeded.
    int lastBrowseError() const { return m_lastBrowseError; }
    /// Fills the entry and the item with what the server tells about an object.
    void fillFileInfo(const QString &udn, const QString &objectId, LocalSource *source, MediaItem &item);

signals:
    /// Both may be emitted on any thread.
    void deviceAdded(QString uuid);
    void deviceRemoved(QString uuid);

private:
    bool m_started = false;
    std::atomic<int> m_lastBrowseError{0};
};

} // namespace velmo
