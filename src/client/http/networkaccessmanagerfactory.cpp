#include "networkaccessmanagerfactory.h"

#include "networkaccessmanager.h"
#include "persistentcookiejar.h"

#include <basekit/fileutils.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QNetworkDiskCache>
#include <QThread>

#include <algorithm>
#include <atomic>

namespace velmo {

namespace {

constexpr qint64 cacheBytes = 20 << 20;
/// A server that sends no byte of a file for so long won't send the next one either.
constexpr int longestSilenceMs = 30'000;
std::atomic<int> cacheCounter{0};

/// Its folder goes with it, since its next owner gets another.
///
/// After a server's error Qt falls back on a stale answer unless that says "must-revalidate". The fall-back
/// races the error: the reply may never finish, or succeed with both bodies joined. So all stale ones say it.
class DiskCache : public QNetworkDiskCache {
public:
    ~DiskCache() override { FileUtils::deleteDir(cacheDirectory()); }

    QNetworkCacheMetaData metaData(const QUrl &url) override
    {
        QNetworkCacheMetaData data = QNetworkDiskCache::metaData(url);
        if (!data.isValid() || data.expirationDate() > QDateTime::currentDateTimeUtc())
            return data;
        QNetworkCacheMetaData::RawHeaderList headers = data.rawHeaders();
        const auto control = std::find_if(headers.begin(), headers.end(), [](const auto &header) {
            return header.first.toLower() == "cache-control";
        });
        if (control == headers.end())
            headers.append(QNetworkCacheMetaData::RawHeader("Cache-Control", "must-revalidate"));
        else if (!control->second.contains("must-revalidate"))
            control->second += ", must-revalidate";
        data.setRawHeaders(headers);
        return data;
    }
};

} // namespace

NetworkAccessManagerFactory::NetworkAccessManagerFactory(const LocalSettings &settings,
                                                         const DeviceInfo &device,
                                                         const QString &tempDirectory)
    : m_settings(settings), m_device(device), m_tempDirectory(tempDirectory)
{
}

QNetworkAccessManager *NetworkAccessManagerFactory::create(QObject *parent)
{
    if (QThread::currentThread() != QCoreApplication::instance()->thread())
        return createImpatient(parent);
    return make(parent);
}

QNetworkAccessManager *NetworkAccessManagerFactory::createImpatient(QObject *parent)
{
    QNetworkAccessManager *manager = make(parent);
    manager->setTransferTimeout(longestSilenceMs);
    return manager;
}

QNetworkAccessManager *NetworkAccessManagerFactory::make(QObject *parent)
{
    auto *cache = new DiskCache;
    cache->setCacheDirectory(m_tempDirectory + "/cache" + QString::number(cacheCounter++));
    cache->setMaximumCacheSize(cacheBytes);
    return new NetworkAccessManager(m_settings, m_device, new PersistentCookieJar, cache, parent);
}

} // namespace velmo

#include "moc_networkaccessmanagerfactory.cpp"
