#include "subsplayer.h"

#include <basekit/logger.h>

#include <QUrl>

namespace velmo {

SubsPlayer::SubsPlayer(InputMaker makeInput, CodecMaker makeCodec)
    : m_makeInput(std::move(makeInput)), m_makeCodec(std::move(makeCodec))
{
}

bool SubsPlayer::open(const QUrl &url)
{
    logDebug() << "url" << url;
    if (m_subtitlesInput)
        close();
    const auto fail = [this](const char *step) {
        logError() << step << "failed";
        close();
        return false;
    };

    if (m_subtitlesInput = m_makeInput(url); !m_subtitlesInput)
        return fail("createSubsInput");
    if (m_subtitlesInput->encoded()) {
        if (m_subtitlesCodec = m_makeCodec(url); !m_subtitlesCodec)
            return fail("createSubtitlesCodec");
    }
    if (!m_subtitlesInput->open(url))
        return fail("m_subtitlesInput open");
    if (m_subtitlesCodec && !m_subtitlesCodec->open())
        return fail("m_subtitlesCodec open");
    m_running = true;
    start();
    return true;
}

void SubsPlayer::stop()
{
    logDebug() << Q_FUNC_INFO;
    close();
}

void SubsPlayer::close()
{
    logDebug() << Q_FUNC_INFO;
    m_running = false;
    if (!wait(3000)) {
        logError() << "Time out waiting for thread to end";
        wait();
    }
    if (const auto input = std::move(m_subtitlesInput))
        input->close();
    if (const auto codec = std::move(m_subtitlesCodec))
        codec->close();
}

void SubsPlayer::setSubtitlesTrack(int track)
{
    if (m_subtitlesInput)
        m_subtitlesInput->setTrack(track);
    if (m_subtitlesCodec)
        m_subtitlesCodec->setCurrentTrack(track);
}

void SubsPlayer::run()
{
    for (char buffer[2048]; m_running; msleep(1)) {
        const int count = m_subtitlesInput->read(buffer, sizeof buffer);
        if (!m_running)
            return;
        if (count < 0)
            logError() << "reading data from input failed";
        else if (m_subtitlesCodec)
            m_subtitlesCodec->decode(buffer, count);
    }
}

} // namespace velmo

#include "moc_subsplayer.cpp"
