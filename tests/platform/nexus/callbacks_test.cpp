/*
 * Checks that callbacks may block, wait and close their own handle, that ending them is final, and
 * that handles and events keep their contracts. A test ties an Action to a handle, provokes it
 * with a setting or a tv command, and polls its call count with waitUntil. Callbacks can still
 * arrive while a test winds up, so either the Action is declared before the Host, or the callbacks
 * are stopped by hand before the Action goes.
 */
#include "television.h"

#include <nexus/bkni.h>
#include <nexus/inputclient.h>
#include <rig/action.h>
#include <rig/host.h>

#include <thread>

using namespace velmo::test;

namespace {

void setHotplug(const Host &host, const NEXUS_CallbackDesc &callback)
{
    const NEXUS_HdmiOutputSettings settings = {callback};
    NEXUS_HdmiOutput_SetSettings(host.hdmi, &settings);
}

TEST(Callbacks, HotplugMayWaitForTheCompositorToStop)
{
    const Host host;
    BKNI_EventHandle inactive;
    BKNI_CreateEvent(&inactive);
    Action onInactive([&] { BKNI_SetEvent(inactive); });
    Action onHotplug([&] {
        host.changeCompositor([&](auto &settings) {
            settings.enabled = false;
            settings.inactiveCallback = onInactive;
        });
        // This waits inside the hotplug callback. If the compositor's callback had to wait for
        // this one to return, the event would not be set and the wait would time out after 20
        // seconds.
        EXPECT_EQ(BKNI_WaitForEvent(inactive, 20'000), BERR_SUCCESS);
    });

    setHotplug(host, onHotplug);
    EXPECT_TRUE(waitUntil([&] { return onHotplug.calls() == 1; }));
    // Both Actions were declared after host and are destroyed before it, so the handles have to be
    // silenced first or a late callback could reach a dead Action.
    NEXUS_StopCallbacks(host.hdmi);
    NEXUS_StopCallbacks(host.compositor);
}

TEST(Callbacks, EndingThemWaitsForARunningOneAndNoneFollows)
{
    const std::pair<const char *, std::function<void(NEXUS_InputClientHandle)>> ways[] = {
        {"release", NEXUS_InputClient_Release},
        {"stop", NEXUS_StopCallbacks},
        {"clear",
         [](NEXUS_InputClientHandle client) {
             const NEXUS_InputClientSettings none;
             NEXUS_InputClient_SetSettings(client, &none);
         }},
    };
    const Host host;
    for (const auto &[name, end] : ways) {
        SCOPED_TRACE(name);
        std::atomic<int> started = 0;
        Action slow([&] {
            ++started;
            std::this_thread::sleep_for(100ms);
        });
        const auto client = NEXUS_InputClient_Acquire(0);
        const NEXUS_InputClientSettings settings = {0xFFFFFFFF, slow};
        NEXUS_InputClient_SetSettings(client, &settings);
        // The long hold keeps repeats coming, so a further call would soon be due if ending the
        // callbacks had no effect.
        tv::hold("Up", 60s);
        ASSERT_TRUE(waitUntil([&] { return started > 0; }));

        end(client);
        const int calls = slow.calls();
        EXPECT_EQ(started, calls);
        // 150 ms outlasts one run of 100 ms, so a call that began after the end would show up in
        // started.
        runFor(150ms);
        EXPECT_EQ(started, calls);
        NEXUS_InputClient_Release(client);
    }
}

TEST(Callbacks, OneMayCloseItsOwnHandle)
{
    const Host host;
    const auto client = NEXUS_InputClient_Acquire(0);
    // The client is captured by value because the static Action outlives this local variable.
    static Action release([=] { NEXUS_InputClient_Release(client); }); // its thread is left to itself
    const NEXUS_InputClientSettings settings = {0xFFFFFFFF, release};
    NEXUS_InputClient_SetSettings(client, &settings);
    tv::press("Up Down");
    EXPECT_TRUE(waitUntil([&] { return release.calls() == 1; }));
    EXPECT_TRUE(tv::waitForState("input.clients.0.held", false));
}

TEST(Callbacks, WhatHappensWhileTheyAreStoppedIsReportedOnceAfterwards)
{
    Action onHotplug;
    const Host host;
    // The stop comes before the callback is even set, so it has to hold for the handle and not
    // just for a callback registered at the time.
    NEXUS_StopCallbacks(host.hdmi);
    setHotplug(host, onHotplug);
    tv::command("hdmi off");
    tv::command("hdmi on");
    runFor(50ms);
    EXPECT_EQ(onHotplug.calls(), 0);

    NEXUS_StartCallbacks(host.hdmi);
    EXPECT_TRUE(waitUntil([&] { return onHotplug.calls() > 0; }));
    runFor(50ms);
    EXPECT_EQ(onHotplug.calls(), 1);
}

TEST(Handles, NullStaleAndForeignOnesAreRefused)
{
    const Host host;
    NEXUS_VideoWindow_Close(host.window);
    const auto reopened = NEXUS_VideoWindow_Open(host.display, 0);
    const NEXUS_VideoWindowSettings settings;
    for (const auto wrong : {NEXUS_VideoWindowHandle(), host.window, NEXUS_VideoWindowHandle(host.display)}) {
        EXPECT_EQ(NEXUS_VideoWindow_SetSettings(wrong, &settings), NEXUS_INVALID_PARAMETER);
        NEXUS_VideoWindow_Close(wrong);
    }
    // Closing a wrong handle returns nothing to check. That the reopened window and its display
    // still work shows that they were left alone.
    EXPECT_EQ(NEXUS_VideoWindow_SetSettings(reopened, &settings), NEXUS_SUCCESS);
    EXPECT_EQ(host.setFormat(NEXUS_VideoFormat_e480p), NEXUS_SUCCESS);
    EXPECT_EQ(NEXUS_VideoWindow_Open(host.display, 0), nullptr) << "it is open already";
}

TEST(Events, AWaitTakesTheEventOrTimesOut)
{
    BKNI_EventHandle event;
    BKNI_CreateEvent(&event);
    BKNI_SetEvent(event);
    EXPECT_EQ(BKNI_WaitForEvent(event, 0), BERR_SUCCESS);
    EXPECT_EQ(BKNI_WaitForEvent(event, 0), BERR_TIMEOUT);
    BKNI_SetEvent(event);
    BKNI_ResetEvent(event);
    EXPECT_EQ(BKNI_WaitForEvent(event, 10), BERR_TIMEOUT);

    // Destroying comes second because both rounds use the same event. The 20 ms sleep lets this
    // thread enter its endless wait first, so it is a waiting thread that gets woken.
    for (const auto &[end, result] :
         {std::pair(&BKNI_SetEvent, BERR_SUCCESS), {&BKNI_DestroyEvent, BERR_INVALID_PARAMETER}}) {
        std::thread other([&, end = end] {
            BKNI_Sleep(20);
            end(event);
        });
        EXPECT_EQ(BKNI_WaitForEvent(event, BKNI_INFINITE), result);
        other.join();
    }
}

} // namespace
