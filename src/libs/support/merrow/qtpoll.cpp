/*
 * Implements Avahi's poll interface with Qt objects: a watch is a pair of socket notifiers and a
 * time-out is a single-shot timer. Avahi creates, changes and frees them through the function
 * table at the end, and the Qt event loop calls Avahi back when one fires. They belong to the
 * thread on which Avahi asks for them.
 */
#include "qtpoll.h"

#include <QSocketNotifier>
#include <QTimer>

#include <avahi-common/timeval.h>

#include <climits>

// Avahi frees a watch or a time-out from inside its callback too, so both are only switched off then and
// deleted later.

struct AvahiWatch : QObject {
    AvahiWatch(int socket, AvahiWatchEvent wanted, AvahiWatchCallback callback, void *context)
        : in(socket, QSocketNotifier::Read), out(socket, QSocketNotifier::Write)
    {
        const auto report = [=](AvahiWatchEvent event) {
            // Holds the event only while the callback runs, which is when Avahi may ask the watch
            // for it.
            happened = event;
            callback(this, socket, event, context);
            happened = {};
        };
        connect(&in, &QSocketNotifier::activated, this, [report] { report(AVAHI_WATCH_IN); });
        connect(&out, &QSocketNotifier::activated, this, [report] { report(AVAHI_WATCH_OUT); });
        // Notifiers start out enabled, so the unwanted ones are switched off here.
        update(wanted);
    }

    void update(AvahiWatchEvent wanted)
    {
        in.setEnabled(wanted & AVAHI_WATCH_IN);
        out.setEnabled(wanted & AVAHI_WATCH_OUT);
    }

    QSocketNotifier in;
    QSocketNotifier out;
    AvahiWatchEvent happened = {};
};

struct AvahiTimeout : QTimer {
    AvahiTimeout(const timeval *when, AvahiTimeoutCallback callback, void *context)
    {
        setSingleShot(true);
        connect(this, &QTimer::timeout, this, [=] { callback(this, context); });
        update(when);
    }

    /// Null switches it off.
    void update(const timeval *when)
    {
        // avahi_age is negative for a time to come: 2500 µs ahead gives -2500 and so 2 ms. A time
        // already past gives 0 and fires on the next pass of the loop.
        if (when)
            start(int(qBound<AvahiUsec>(0, -avahi_age(when) / 1000, INT_MAX)));
        else
            stop();
    }
};

const AvahiPoll *avahi_qt_poll_get()
{
    static const AvahiPoll poll = {
        nullptr,
        [](const AvahiPoll *, int socket, AvahiWatchEvent wanted, AvahiWatchCallback callback,
           void *context) { return new AvahiWatch(socket, wanted, callback, context); },
        [](AvahiWatch *watch, AvahiWatchEvent wanted) { watch->update(wanted); },
        [](AvahiWatch *watch) { return watch->happened; },
        [](AvahiWatch *watch) {
            watch->update({});
            // The watch may be inside report, which still clears happened after the callback.
            watch->deleteLater();
        },
        [](const AvahiPoll *, const timeval *when, AvahiTimeoutCallback callback, void *context) {
            return new AvahiTimeout(when, callback, context);
        },
        [](AvahiTimeout *timeout, const timeval *when) { timeout->update(when); },
        [](AvahiTimeout *timeout) {
            timeout->stop();
            timeout->deleteLater();
        },
    };
    return &poll;
}
