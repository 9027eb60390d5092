#pragma once

#include <qws/keyboarddriver.h>

namespace velmo {

/// The plug-in's entry: offers the remote control as the keyboard driver "BrcmInput". Owned by Qt.
class QBrcmInputKbdDriver : public QKbdDriverPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QKbdDriverPlugin_iid FILE "remotekeys.json")
public:
    QStringList keys() const override;
    QWSKeyboardHandler *create(const QString &driver, const QString &device) override;
};

} // namespace velmo
