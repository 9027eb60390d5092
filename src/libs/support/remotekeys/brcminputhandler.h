#pragma once

#include "repeatfilter.h"

#include <nexus/inputclient.h>
#include <qws/keyboarddriver.h>

namespace velmo {

/// Holds input client 0. Its codes are read and filtered on a thread of the platform and delivered as keys on
/// the GUI thread. Owned by its handler.
class QWSBrcmInputKbPrivate : public QObject {
    Q_OBJECT
public:
    explicit QWSBrcmInputKbPrivate(QWSKeyboardHandler *handler);
    ~QWSBrcmInputKbPrivate() override;

signals:
    void newInput(int code, bool autoRepeat);

private slots:
    void sendKey(int code, bool autoRepeat);

private:
    static void inputCallback(void *context, int param);
    void filterCode(quint32 code);

    QWSKeyboardHandler *const m_handler;
    const NEXUS_InputClientHandle m_inputClient;
    RepeatFilter m_filter;
};

/// The remote control as a keyboard. Owned by the window system, on the GUI thread.
class QWSBrcmInputKeyboardHandler : public QWSKeyboardHandler {
public:
    explicit QWSBrcmInputKeyboardHandler(const QString &device) : QWSKeyboardHandler(device) {}

private:
    QWSBrcmInputKbPrivate m_private{this};
};

} // namespace velmo
