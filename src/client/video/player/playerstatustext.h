#pragma once

#include <nexus/playback.h>

#include <QElapsedTimer>
#include <QString>

#include <optional>

namespace velmo {

/// What one tick of the player's monitor read from the chip; a part that is not in use is absent.
struct ChipStatus {
    std::optional<NEXUS_VideoDecoderStatus> video;
    std::optional<NEXUS_AudioDecoderStatus> audio;
    std::optional<NEXUS_PlaypumpStatus> playpump;
    uint32_t stc = 0;
};

/// How full the FIFO of a decoder or playpump is, in percent.
template <typename Status>
unsigned fifoFill(const Status &status, unsigned withoutFifo)
{
    return status.fifoSize ? unsigned(quint64(status.fifoDepth) * 100 / status.fifoSize) : withoutFifo;
}

/// The text of the debug display for one item, with the decoders' data rates measured once a second.
class PlayerStatusText {
public:
    QString describe(const ChipStatus &status, quint64 duration, quint64 position);

private:
    struct ByteRate {
        quint64 count = 0;
        double perSecond = 0;

        void measure(quint64 newCount, qint64 elapsedMs);
    };

    QElapsedTimer m_sinceMeasured;
    ByteRate m_video;
    ByteRate m_audio;
};

} // namespace velmo
