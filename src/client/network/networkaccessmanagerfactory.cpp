/*
 * Builds network access managers, giving each a new cookie jar and a size-limited disk cache in a
 * numbered folder under the application's temporary directory.
 */
#include "networkaccessmanagerfactory.h"

#include "application.h"
#include "networkaccessmanager.h"
#include "persistentcookiejar.h"

#include <QNetworkDiskCache>

#include <atomic>

namespace velmo {

namespace {

constexpr qint64 cacheBytes = 20 << 20;
// Atomic, so that calls from different threads cannot draw the same number and share a folder.
std::atomic<int> cacheCounter{0};

} // namespace

QNetworkAccessManager *NetworkAccessManagerFactory::create(QObject *parent)
{
    auto *cache = new QNetworkDiskCache;
    cache->setCacheDirectory(Application::instance()->tempDirectory() + "/cache" +
                             QString::number(cacheCounter++));
    cache->setMaximumCacheSize(cacheBytes);
    return new NetworkAccessManager(new PersistentCookieJar, cache, parent);
}

} // namespace velmo
