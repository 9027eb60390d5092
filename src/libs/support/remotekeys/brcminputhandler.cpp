/*
 * Turns remote control codes into Qt key events. The platform's callback drains the input client
 * and passes each code through the repeat filter; what is left crosses to the GUI thread as a
 * newInput signal, where sendKey looks up the key and plays a press and a release.
 */
#include "brcminputhandler.h"

#include "keytable.h"

#include <QThread>

#include <cstdio>

namespace velmo {

QWSBrcmInputKbPrivate::QWSBrcmInputKbPrivate(QWSKeyboardHandler *handler)
    : m_handler(handler),
      m_inputClient(NEXUS_InputClient_Acquire(0)),
      m_filter(qEnvironmentVariable("QWS_KEYBOARD"))
{
    setObjectName("Brcm Input Keyboard Handler");
    if (!m_inputClient)
        return;

    // Connected first, since the first code may come while the callback is being installed.
    connect(this, &QWSBrcmInputKbPrivate::newInput, this, &QWSBrcmInputKbPrivate::sendKey);
    NEXUS_InputClientSettings settings;
    // The current settings are fetched first, so that those not set here keep their values.
    NEXUS_InputClient_GetSettings(m_inputClient, &settings);
    settings.filterMask = 0xFFFFFFFF;
    settings.codeAvailable = {inputCallback, this};
    NEXUS_InputClient_SetSettings(m_inputClient, &settings);
}

QWSBrcmInputKbPrivate::~QWSBrcmInputKbPrivate()
{
    if (m_inputClient)
        NEXUS_InputClient_Release(m_inputClient);
}

void QWSBrcmInputKbPrivate::inputCallback(void *context, int)
{
    auto *self = static_cast<QWSBrcmInputKbPrivate *>(context);
    // Reads one code at a time until none is left, so codes that gathered before the callback are
    // handled too.
    for (;;) {
        NEXUS_InputRouterCode input;
        unsigned count = 0;
        if (const NEXUS_Error error = NEXUS_InputClient_GetCodes(self->m_inputClient, &input, 1, &count)) {
            std::printf("Got error on NEXUS_InputClient_GetCodes: %d\n, aborting", error);
            return;
        }
        if (count == 0)
            return;
        if (input.deviceType >= NEXUS_InputRouterDevice_eMax)
            std::printf("QBrcmInputHandler::inputCallback: unknown deviceType %d\n", input.deviceType);
        self->filterCode(input.code);
    }
}

void QWSBrcmInputKbPrivate::filterCode(quint32 code)
{
    const RepeatFilter::Verdict verdict = m_filter.filter(code, RepeatFilter::Clock::now());
    // Emitted on a thread other than this object's, so Qt queues the call to sendKey. The cast to
    // int is undone there, which keeps codes such as 0x800f040d intact.
    if (verdict != RepeatFilter::Dropped)
        emit newInput(int(code), verdict == RepeatFilter::Repeat);
}

void QWSBrcmInputKbPrivate::sendKey(int code, bool autoRepeat)
{
    constexpr unsigned HoldMs = 10;
    const std::optional<int> key = keyForCode(quint32(code));
    if (!key)
        return;
    m_handler->processKeyEvent(0, *key, Qt::NoModifier, true, autoRepeat);
    // Blocks the GUI thread for 10 ms between press and release; a held button arrives as a series
    // of such pairs.
    QThread::msleep(HoldMs);
    m_handler->processKeyEvent(0, *key, Qt::NoModifier, false, autoRepeat);
}

} // namespace velmo

#include "moc_brcminputhandler.cpp"
