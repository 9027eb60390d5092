#pragma once

#include "subsfactory.h"

#include <QThread>

#include <functional>

namespace velmo {

/// The thread that pumps subtitles with an address of their own from their input into their codec.
/// All calls belong to the thread that made it. The program makes none.
class SubsPlayer : public QThread {
    Q_OBJECT

public:
    using InputMaker = std::function<std::unique_ptr<SubsInput>(const QUrl &)>;
    using CodecMaker = std::function<std::unique_ptr<SubsCodec>(const QUrl &)>;

    explicit SubsPlayer(InputMaker makeInput = SubsFactory::createSubsInput,
                        CodecMaker makeCodec = SubsFactory::createSubtitlesCodec);
    ~SubsPlayer() override { close(); }

    bool open(const QUrl &url);
    void stop();
    /// Waits for a running read, however long that takes.
    void close();
    void setSubtitlesTrack(int track);

protected:
    void run() override;

private:
    const InputMaker m_makeInput;
    const CodecMaker m_makeCodec;
    std::atomic<bool> m_running = false;
    std::unique_ptr<SubsInput> m_subtitlesInput;
    std::unique_ptr<SubsCodec> m_subtitlesCodec;
};

} // namespace velmo
