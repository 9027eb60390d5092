#include "persistentcookiejar.h"

#include <QFile>
#include <QNetworkCookie>
#include <QSettings>

#include <algorithm>
#include <cstring>
#include <mutex>

namespace velmo {

namespace {

constexpr int quietMs = 2000;
constexpr int longestUnsavedMs = 10000;

/// As in browsers, for which servers make their cookies.
constexpr int longestCookie = 4096;
/// Servers refuse requests whose headers are longer than some 8 KB.
constexpr int longestOfARequest = 8000;
constexpr int longestInAll = 100'000;

constexpr char organization[] = "Velmo";
constexpr char application[] = "riz2";
constexpr char key[] = "Cookies";

/// A host's own cookies ("tv.test") lie below those of its domain (".tv.test"), and these below ".test".
QString domainAbove(const QString &domain)
{
    if (!domain.startsWith('.'))
        return '.' + domain;
    const int next = domain.indexOf('.', 1);
    return next < 0 ? QString() : domain.mid(next);
}

/// Adds up what each request would carry: a host's cookies with those of all domains above it.
class RequestLengths {
public:
    /// False, and not added, when a request would carry too much.
    bool add(const QString &domain, int length)
    {
        int longest = m_longestBelow[domain] + length;
        for (QString each = domain; !each.isEmpty(); each = domainAbove(each))
            longest += m_own[each];
        if (longest > longestOfARequest)
            return false;

        m_own[domain] += length;
        for (QString each = domain, above; !(above = domainAbove(each)).isEmpty(); each = above)
            m_longestBelow[above] = std::max(m_longestBelow[above], m_own[each] + m_longestBelow[each]);
        return true;
    }

private:
    QHash<QString, int> m_own;
    QHash<QString, int> m_longestBelow;
};

} // namespace

/// The one list behind all jars, loaded with the first of them. Any thread may use it.
class PersistentCookieJar::Store : private QNetworkCookieJar {
public:
    static std::shared_ptr<Store> shared()
    {
        static std::mutex mutex;
        static auto *existing = new std::weak_ptr<Store>;

        const std::lock_guard lock(mutex);
        auto store = existing->lock();
        if (!store)
            *existing = store = std::make_shared<Store>();
        return store;
    }

    Store()
    {
        moveToThread(nullptr);
        const QSettings settings(organization, application);
        setAllCookies(QNetworkCookie::parseCookies(settings.value(key).toByteArray()));
        dropOldest();
    }

    QList<QNetworkCookie> cookiesForUrl(const QUrl &url) const override
    {
        const std::lock_guard lock(m_listLock);
        return QNetworkCookieJar::cookiesForUrl(url);
    }

    bool setCookiesFromUrl(const QList<QNetworkCookie> &cookies, const QUrl &url) override
    {
        const std::lock_guard lock(m_listLock);
        const bool changed = QNetworkCookieJar::setCookiesFromUrl(cookies, url);
        dropOldest();
        return changed;
    }

    void save()
    {
        const std::lock_guard lock(m_fileLock);
        const QByteArray lines = storedForm();
        QSettings settings(organization, application);
        if (settings.contains(key) && settings.value(key).toByteArray() == lines)
            return;
        settings.setValue(key, lines);
        settings.sync();
        QFile::setPermissions(settings.fileName(), QFile::ReadOwner | QFile::WriteOwner);
    }

private:
    /// A cookie that is set again counts as new: the list has the newest at its end.
    void dropOldest()
    {
        QList<QNetworkCookie> kept = allCookies();
        RequestLengths requests;
        int length = 0;
        for (int i = kept.size() - 1; i >= 0; --i) {
            const int size = kept[i].name().size() + kept[i].value().size();
            const int sent = size + int(strlen("=; "));
            if (size <= longestCookie && length + sent <= longestInAll &&
                requests.add(kept[i].domain(), sent))
                length += sent;
            else
                kept.removeAt(i);
        }
        setAllCookies(kept);
    }

    QByteArray storedForm() const
    {
        const std::lock_guard lock(m_listLock);
        QByteArray lines;
        for (const QNetworkCookie &cookie : allCookies())
            lines += cookie.toRawForm(QNetworkCookie::Full) + '\n';
        return lines;
    }

    mutable std::mutex m_listLock;
    /// Keeps saves in order without making requests wait for the disk.
    std::mutex m_fileLock;
};

PersistentCookieJar::PersistentCookieJar(QObject *parent)
    : QNetworkCookieJar(parent), m_store(Store::shared())
{
    m_saveTimer.setSingleShot(true);
    connect(&m_saveTimer, &QTimer::timeout, this, &PersistentCookieJar::DoSave);
}

PersistentCookieJar::~PersistentCookieJar()
{
    m_store->save();
}

QList<QNetworkCookie> PersistentCookieJar::cookiesForUrl(const QUrl &url) const
{
    return m_store->cookiesForUrl(url);
}

bool PersistentCookieJar::setCookiesFromUrl(const QList<QNetworkCookie> &cookies, const QUrl &url)
{
    const bool accepted = m_store->setCookiesFromUrl(cookies, url);
    ScheduleSave();
    return accepted;
}

void PersistentCookieJar::ScheduleSave()
{
    if (!m_unsavedSince.isValid())
        m_unsavedSince.start();
    if (m_unsavedSince.hasExpired(longestUnsavedMs))
        DoSave();
    else
        m_saveTimer.start(quietMs);
}

void PersistentCookieJar::DoSave()
{
    m_saveTimer.stop();
    m_unsavedSince.invalidate();
    m_writer.run([this] { m_store->save(); });
}

} // namespace velmo

#include "moc_persistentcookiejar.cpp"
