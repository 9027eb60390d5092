// Stands in for a cable operator's tuning adapter on the home network.

#include <glib-unix.h> // Before Qt, whose "signals" breaks it.

#include "adapter.h"
#include "announcer.h"

#include <QCoreApplication>
#include <QNetworkInterface>
#include <QSaveFile>

#include <csignal>
#include <iostream>

using namespace velmo::adapter;

namespace {

constexpr char help[] = R"(usage: tuning-adapter [CONDITION]

Alone, it is a tuning adapter until it is ended, with the air's cable channels as 2, 3, 4 and so on.
A CONDITION steers the one that runs:
  alert     an emergency alert takes over every stream, and tunes are refused
  outage    the cable is dead: tunes and new streams are refused
  stall     the streams stay open, but carry nothing
  normal    all is well again
)";

// Takes the first IPv4 address that isn't loopback, in the order in which Qt lists them. A machine
// with IPv6 alone counts as having no network.
std::pair<QString, QHostAddress> firstInterface()
{
    for (const QNetworkInterface &interface : QNetworkInterface::allInterfaces()) {
        for (const QNetworkAddressEntry &entry : interface.addressEntries()) {
            if (entry.ip().protocol() == QAbstractSocket::IPv4Protocol && !entry.ip().isLoopback())
                return {interface.name(), entry.ip()};
        }
    }
    throw std::runtime_error("there is no network");
}

int steer(const QByteArray &condition)
{
    // An unknown word prints the help and fails with 1; "help" itself succeeds with 0.
    if (!QByteArrayList{"alert", "outage", "stall", "normal"}.contains(condition)) {
        std::cout << help;
        return condition != "help";
    }
    // Takes the old file's place only at commit(), so that the adapter, which reads it at every
    // tick, never finds half a word.
    QSaveFile file(conditionFile);
    return file.open(QIODevice::WriteOnly) && file.write(condition) > 0 && file.commit() ? 0 : 1;
}

// GLib calls this from the main loop and not within the signal handler, so it may call Qt.
gboolean quit(gpointer)
{
    QCoreApplication::quit();
    return G_SOURCE_REMOVE;
}

} // namespace

int main(int argc, char **argv)
try {
    // Has to come before the application is made, since that chooses the event loop.
    qunsetenv("QT_NO_GLIB"); // The announcements run on GLib's loop.
    const QCoreApplication application(argc, argv);
    if (argc > 1)
        return steer(argv[1]);

    const auto [interface, address] = firstInterface();
    Adapter adapter(address);
    // Made after the adapter, which listens by then, and destroyed before it, so the goodbye goes
    // out while the server still exists.
    const Announcer announcer(interface.toStdString(), adapter.udn().toStdString(),
                              adapter.descriptionUrl().toStdString());
    for (const int signal : {SIGINT, SIGTERM})
        g_unix_signal_add(signal, quit, nullptr);
    std::cerr << "tuning-adapter: ready at " << adapter.descriptionUrl().toStdString() << '\n';
    return QCoreApplication::exec();
} catch (const std::exception &error) {
    std::cerr << "tuning-adapter: " << error.what() << '\n';
    return 1;
}
