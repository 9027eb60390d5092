// Changes and saves both settings files without end, until it is killed. Every state that it saves has one
// number in all the values that it touches. Prints the number of each state that has reached the disk.

#include "application.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"

#include <cstdio>

int main(int argc, char **argv)
{
    using namespace velmo;
    LocalSettings &local = *Application::create(argc, argv)->localSettings();
    DeviceSettings device("/.velmo", {});
    device.loadFromLocalFile();

    for (int state = local.getService608CC() + 1;; ++state) {
        const QString text = QString::number(state);
        local.setService608CC(state);
        local.setShortcuts({{"padding", QString(50'000, 'x')}});
        local.setLastChannel(text);
        local.save();

        device.setDeviceName(text);
        device.setChannels(QString(50'000, 'x'));
        device.setPostalCode(text);
        device.save();

        local.waitForSave();
        device.waitForSave();
        std::printf("saved %d\n", state);
        std::fflush(stdout);
    }
}
