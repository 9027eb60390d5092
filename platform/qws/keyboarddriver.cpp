#include <qws/keyboarddriver.h>

#include <private/qfactoryloader_p.h>
#include <qpa/qwindowsysteminterface.h>

QWSKeyboardHandler::QWSKeyboardHandler(const QString &) {}

QWSKeyboardHandler::~QWSKeyboardHandler() = default;

void QWSKeyboardHandler::processKeyEvent(int unicode, int key, Qt::KeyboardModifiers modifiers, bool isPress,
                                         bool autoRepeat)
{
    QWindowSystemInterface::handleKeyEvent<QWindowSystemInterface::SynchronousDelivery>(
        nullptr, isPress ? QEvent::KeyPress : QEvent::KeyRelease, key, modifiers,
        unicode ? QString(QChar(unicode)) : QString(), autoRepeat);
}

std::unique_ptr<QWSKeyboardHandler> openKeyboard(const QString &specification)
{
    static QFactoryLoader loader(QKbdDriverPlugin_iid, "/kbddrivers", Qt::CaseInsensitive);
    const QString driver = specification.section(':', 0, 0);
    return std::unique_ptr<QWSKeyboardHandler>(
        qLoadPlugin<QWSKeyboardHandler, QKbdDriverPlugin>(&loader, driver, specification.section(':', 1)));
}
