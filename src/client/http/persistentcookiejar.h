#pragma once

#include <basekit/worker.h>

#include <QElapsedTimer>
#include <QNetworkCookieJar>
#include <QTimer>

#include <memory>

namespace velmo {

/// A cookie jar that outlasts a restart. Each belongs to one manager and its thread, but all jars of the
/// process share one list of cookies, so that none overwrites what another has stored.
class PersistentCookieJar : public QNetworkCookieJar {
    Q_OBJECT

public:
    explicit PersistentCookieJar(QObject *parent = nullptr);
    ~PersistentCookieJar() override;

    QList<QNetworkCookie> cookiesForUrl(const QUrl &url) const override;
    bool setCookiesFromUrl(const QList<QNetworkCookie> &cookies, const QUrl &url) override;

private:
    class Store;

    void ScheduleSave();
    void DoSave();

    const std::shared_ptr<Store> m_store;
    QTimer m_saveTimer{this};
    QElapsedTimer m_unsavedSince;
    Worker m_writer{this};
};

} // namespace velmo
