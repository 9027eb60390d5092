#pragma once

#include "local/localsource.h"

#include <QMap>

#include <atomic>
#include <mutex>

struct BDlna_Dmp;
struct BUPnPRemoteDevice;

namespace velmo {

class DialHttpResponder;
class DlnaRenderer;
class MediaItem;
class MediaTypeTable;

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

/// The box on the home network: it knows the media servers and reads them, and while it runs, controllers
/// find a renderer (DlnaRenderer) and phones a DIAL service (DialHttpResponder). Owned by LocalMedia; started
/// and stopped on the GUI thread. Any thread may call the rest.
class Dlna : public QObject {
    Q_OBJECT

public:
    static constexpr int unknownServerError = 16390;

    Dlna();
    ~Dlna() override;

    /// Also starts anew.
    bool start();
    /// Forgets the servers without a signal, and ends what waits for them.
    void stop();
    bool started() const { return m_started; }
    /// Looks for servers, and starts anew if the box has only now got the address that it is named after.
    void onNetworkUp();

    QList<DlnaDevice> devices() const;
    /// The kit's handles; null while stopped, and for an unknown server. They change with every start(), and
    /// the kit refuses one that has gone stale: ask at each use.
    BDlna_Dmp *getDmpHandle() const { return m_dmpHandle; }
    BUPnPRemoteDevice *getDeviceHandle(const QString &udn) const;

    // These two wait for the server, so the GUI thread must not call them.

    /// Lists a container, the root container for an empty id.
    QList<DlnaFileInfo> browse(const QString &udn, const QString &objectId);
    /// Fills the entry and the item with what the server tells about an object. Copies that it would convert
    /// count only where the table doesn't know the original's type.
    void fillFileInfo(const QString &udn, const QString &objectId, const MediaTypeTable &playable,
                      LocalSource *source, MediaItem &item);

    /// Of the calling thread's last browse(); 0 after one that succeeded.
    static int lastBrowseError();

signals:
    /// Both are emitted on the kit's thread.
    void deviceAdded(QString uuid);
    void deviceRemoved(QString uuid);

private:
    void createPlayer();
    void dmsAdded(const char *udn);
    void dmsRemoved(const char *udn);

    bool m_started = false;
    QString m_macText;
    std::atomic<BDlna_Dmp *> m_dmpHandle{nullptr};
    /// Never held while a server is asked.
    mutable std::mutex m_serversMutex;
    QMap<QString, BUPnPRemoteDevice *> m_servers;
    std::unique_ptr<DlnaRenderer> m_renderer;
    std::unique_ptr<DialHttpResponder> m_dialServer;
};

} // namespace velmo
