#pragma once

/// The keyboard drivers of Qt for Embedded Linux, which Qt 5 no longer has.

#include <QObject>
#include <QStringList>

#include <memory>

/// Names the interface in a driver's Q_PLUGIN_METADATA, whose "Keys" list the driver's names.
#define QKbdDriverPlugin_iid "velmo.QKbdDriverPlugin"

/// A source of keys. Lives on the GUI thread.
class QWSKeyboardHandler {
public:
    explicit QWSKeyboardHandler(const QString &device);
    virtual ~QWSKeyboardHandler();

    /// The focus window has handled the key when this returns.
    virtual void processKeyEvent(int unicode, int key, Qt::KeyboardModifiers modifiers, bool isPress,
                                 bool autoRepeat);
};

/// The object that a plug-in in the folder "kbddrivers" exports.
class QKbdDriverPlugin : public QObject {
    Q_OBJECT
public:
    virtual QStringList keys() const = 0;
    /// Null for a driver that is not among the keys.
    virtual QWSKeyboardHandler *create(const QString &driver, const QString &device) = 0;
};

/// Opens "driver" or "driver:device", as QWS_KEYBOARD names it. Null when no plug-in has that driver.
std::unique_ptr<QWSKeyboardHandler> openKeyboard(const QString &specification);
