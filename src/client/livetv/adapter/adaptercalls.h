#pragma once

/// What the box asks of a tuning adapter. Each call waits for the network, and looks the device up anew,
/// since it may leave at any time.

#include <QStringList>
#include <QUrl>

#include <optional>

namespace velmo {

class Dlna;

struct EdtaDeviceInfo {
    QString name;
    /// The numbers of its channels, in its own order.
    QStringList channels;
    /// Of its stream.
    QUrl url;
};

struct TuneReply {
    enum Outcome { Answered, NoDevice, Failed };

    Outcome outcome = Answered;
    /// Of the answer's HTTP status line.
    int status = 0;
    QString reasonPhrase = {};
};

/// Nothing for a media server that is no adapter. What an adapter fails to tell stays empty.
std::optional<EdtaDeviceInfo> readAdapter(Dlna &dlna, const QString &uuid);
TuneReply sendTune(const Dlna &dlna, const QString &uuid, int channel, int connectionId);
/// The ids, parted by commas. Nothing when the adapter can't be asked; a null text when its answer lacks
/// them.
std::optional<QString> askConnectionIds(const Dlna &dlna, const QString &uuid);

} // namespace velmo
