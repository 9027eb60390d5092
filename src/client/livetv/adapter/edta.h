#pragma once

#include <QObject>
#include <QUrl>
#include <QVariant>

namespace velmo {

class Dlna;
class LiveTV;

/// The client of the network tuning adapter; it looks for none yet. Owned by the Application.
class Edta : public QObject {
    Q_OBJECT

public:
    struct EdtaDeviceInfo {
        QString name;
        /// The numbers of its channels.
        QStringList channels;
        /// Of its stream.
        QUrl url;
    };

    explicit Edta(Dlna *, QObject *parent = nullptr) : QObject(parent) {}

    void setLiveTv(LiveTV *) {}
    /// False for an adapter that is not known. The live-TV thread calls these two.
    bool getEdtaInfo(const QString & /*uuid*/, EdtaDeviceInfo &) const { return false; }
    /// As the device setting "channels" holds them.
    QVariant channelsAsVariant(const QString & /*uuid*/) const { return QVariantList(); }

signals:
    void playerStateChanged(bool playing);
    void openFailure(int statusCode, const QString &reasonPhrase);
    void edtaInfo(const QString &info);
};

} // namespace velmo
