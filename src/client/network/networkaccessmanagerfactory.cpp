#include "networkaccessmanagerfactory.h"

#include "application.h"
#include "persistentcookiejar.h"

#include <QNetworkAccessManager>
#include <QNetworkDiskCache>

#include <atomic>

namespace velmo {

namespace {

constexpr qint64 cacheBytes = 20 << 20;
std::atomic<int> cacheCounter{0};

} // namespace

QNetworkAccessManager *NetworkAccessManagerFactory::create(QObject *parent)
{
    auto *cache = new QNetworkDiskCache;
    cache->setCacheDirectory(Application::instance()->tempDirectory() + "/cache" +
                             QString::number(cacheCounter++));
    cache->setMaximumCacheSize(cacheBytes);
    auto *manager = new QNetworkAccessManager(parent);
    manager->setCookieJar(new PersistentCookieJar);
    manager->setCache(cache);
    return manager;
}

} // namespace velmo
