#include "keyinjection.h"

#include "display/nexusserver.h"

#include <basekit/logger.h>
#include <basekit/worker.h>

#include <QCoreApplication>
#include <QThread>

#include <atomic>

namespace velmo {
namespace {

constexpr int maxWaitingKeys = 32;
/// Each key holds the GUI thread for 10 ms; a flood of them must leave it time to draw.
constexpr int pauseBetweenKeysMs = 25;

std::atomic<int> g_waitingKeys{0};

Worker &sender()
{
    static const auto worker = [] {
        auto worker = std::make_unique<Worker>();
        QObject::connect(qApp, &QCoreApplication::aboutToQuit, [] { sender().dropWaiting(); });
        return worker;
    }();
    return *worker;
}

} // namespace

void pressKey(const char *key)
{
    if (g_waitingKeys >= maxWaitingKeys) {
        logWarning() << "too many keys are waiting, dropping" << key;
        return;
    }
    ++g_waitingKeys;
    sender().run([key] {
        json::Value request;
        request.set("action", "key_press");
        request.set("key", key);
        json::Value reply;
        NexusServer::requestFromServer(request, reply);
        QThread::msleep(pauseBetweenKeysMs);
        --g_waitingKeys;
    });
}

} // namespace velmo
