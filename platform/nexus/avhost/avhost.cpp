/*
 * Connects the board's services to the mixer, the speaker and the slots. A process that opens a
 * service gets a session only if its slot can be leased, and the session holds that lease for as
 * long as it lives. Sound then flows from the session's ring through the mixer to the speaker,
 * while the registers decide whether it is muted.
 */
#include "avhost/avhost.h"

#include "avhost/protocol.h"
#include "avhost/videosession.h"
#include "board/board.h"

#include <json/value.h>

namespace velmo::nexus {

namespace {

bool isMuted(const Registers &registers)
{
    return registers.hdmi.audioMuted || !registers.soundArrives();
}

// One process's sound, for a decoder and a playback alike. The destructor takes the ring from the
// mixer before the members go, so the lease is freed only when the old sound has stopped.
class SoundSession : public Session {
public:
    SoundSession(Mixer &mixer, Speaker &speaker, Slots::Lease lease)
        : m_mixer(mixer), m_speaker(speaker), m_lease(std::move(lease))
    {
    }

    ~SoundSession() override { m_mixer.removeInput(m_ring); }

    Message handle(const Message &request) override
    {
        // Only the first ring that can be mapped is taken; later ones are ignored. Whatever the
        // request, the speaker is woken, which is all that WakeMixer needs.
        if (request.as<AddSoundRing>() && !m_ring &&
            (m_ring = SharedMemory::map(request.descriptor(), sizeof(SoundRing))))
            m_mixer.addInput(m_ring);
        m_speaker.wake();
        return {};
    }

private:
    Mixer &m_mixer;
    Speaker &m_speaker;
    Slots::Lease m_lease;
    std::shared_ptr<SharedMemory> m_ring;
};

} // namespace

// The order of the members matters: the mixer must exist before the speaker that draws on it, and
// the subscription, declared last, goes first.
AvHost::AvHost(Board &board) : m_speaker(Speaker::open(m_mixer))
{
    m_muting =
        board.registers.observe([this](const Registers &registers) { m_mixer.setMuted(isMuted(registers)); });

    board.switchboard.offer(videoDecoderService, [this, &board](unsigned index, std::shared_ptr<Peer> peer) {
        const Slots::Lease lease = videoDecoders.acquire(index);
        return lease ? std::make_unique<VideoSession>(board.screen, board.registers, lease, std::move(peer))
                     : nullptr;
    });
    const auto soundService = [this](Slots &slots) {
        return [this, &slots](unsigned index, std::shared_ptr<Peer>) {
            // Null refuses the caller: the slot was not offered by the host, or another session
            // still holds its lease.
            const Slots::Lease lease = slots.acquire(index);
            return lease ? std::make_unique<SoundSession>(m_mixer, *m_speaker, lease) : nullptr;
        };
    };
    board.switchboard.offer(audioDecoderService, soundService(audioDecoders));
    board.switchboard.offer(audioPlaybackService, soundService(audioPlaybacks));

    board.console.addCommand("record", [this](const Console::Words &words) { return record(words); });
    board.console.addState([this, &board](Json::Value &state) {
        state["sound"]["muted"] = isMuted(board.registers.get());
        state["sound"]["card"] = m_speaker->isAudible();
        state["acquired"]["videoDecoders"] = videoDecoders.acquired();
        state["acquired"]["audioDecoders"] = audioDecoders.acquired();
        state["acquired"]["audioPlaybacks"] = audioPlaybacks.acquired();
    });
}

/// Answers when the recording starts, in microseconds of the monotonic clock.
TvAnswer AvHost::record(const Console::Words &words)
{
    if (words.size() != 1)
        return {false, "record takes a file's name, or off"};
    // Ends a running recording in every accepted case, so a new file that can't be created leaves
    // none running.
    m_mixer.record(nullptr);
    if (words[0] == "off")
        return {};

    const auto start = std::chrono::floor<std::chrono::microseconds>(std::chrono::steady_clock::now());
    auto file = WavFile::create(words[0], start);
    if (!file)
        return {false, "can't write " + words[0]};
    m_mixer.record(std::move(file));
    // A silent speaker sleeps while nothing plays; a recording counts as work, but it must be
    // woken to notice.
    m_speaker->wake();
    return {true, std::to_string(start.time_since_epoch().count())};
}

} // namespace velmo::nexus
