/// The other process of a test, which runs until it is killed.
///   host       hosts the board
///   watchdog   the same, with a watchdog of 2 seconds that is fed for a little longer than that
///   painter    fills plane 0 with green, and asks for every frame

#include <nexus/watchdog.h>
#include <rig/action.h>
#include <rig/canvas.h>
#include <rig/host.h>

#include <iostream>
#include <optional>
#include <unistd.h>

using namespace velmo::test;

int main(int, char **argv)
{
    const std::string role = argv[1];
    Action onFrame;
    std::optional<Host> host;
    std::optional<Canvas> canvas;
    if (role == "painter") {
        canvas.emplace(0);
        canvas->setSettings({{}, {}, onFrame});
        canvas->show(canvas->all, 0xFF00FF00);
    } else {
        host.emplace();
    }

    if (role == "watchdog") {
        NEXUS_Watchdog_SetTimeout(2);
        for (int round = 0; round < 110; ++round) {
            NEXUS_Watchdog_StartTimer();
            usleep(20'000);
        }
    }
    std::cout << "ready" << std::endl;
    pause();
}
