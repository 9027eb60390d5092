#pragma once

#include "pipeline/decoder.h"
#include "sound/mixerinput.h"
#include "sound/soundmaker.h"

#include <nexus/audiodecoder.h>

#include <map>

namespace velmo::nexus {

/// The simple audio decoder. Its thread keeps a sound ring filled well ahead of the clock, and
/// the ring tells the mixer when each frame is due.
class AudioDecoder : public Decoder {
public:
    /// Called without the mutex. Null while somebody else holds it.
    static std::shared_ptr<AudioDecoder> acquire(unsigned index);

    NEXUS_AudioDecoderStatus status() const;

    NEXUS_SimpleAudioDecoderSettings settings;
    std::map<std::pair<NEXUS_SimpleAudioDecoderSelector, NEXUS_AudioCodec>, NEXUS_AudioDecoderCodecSettings>
        codecSettings;

private:
    void close() override;
    void begin(const Run &run) override;
    void decode(const Packet *packet) override;
    bool hasDecoded() const override { return m_maker->hasDecoded(); }
    void dropOutput() override;
    bool hasOutput() const override;
    std::optional<Micros> position() const override;
    Micros reserve() const override;
    void clockChanged() override;

    void write(const SoundMaker::Block &block);
    bool append(Lock &lock, const SoundFrame *frames, int64_t count);
    int64_t frameNow() const;
    void tellMixer();

    // The decoding thread's own.
    std::unique_ptr<SoundMaker> m_maker;
    Run m_making;

    /// The ring holds sound of this run.
    bool m_begun = false;
    Micros m_shift{};
    unsigned m_sampleRate = 0;
    MixerInput m_input;
};

} // namespace velmo::nexus
