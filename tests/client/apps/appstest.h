#pragma once

#include "apps/appmanager.h"
#include "apps/appsservercomm.h"
#include "device/deployment.h"

#include <clienttest.h>
#include <testapps.h>

#include <kvtree/json.h>
#include <support/logcapture.h>
#include <support/webserver.h>

namespace velmo::test {

inline const QString appsFolder = "/.velmo/apps/";
constexpr char cataloguePath[] = "/api/hx7100apps";

/// The client's managers before a server that offers what the test says. Their disk holds 4 MiB.
class AppsTest : public testing::Test {
protected:
    /// The first call creates it, with the folders as they are then.
    AppManager &manager()
    {
        AppManager *manager = client().appManager();
        if (std::exchange(m_listening, true))
            return *manager;
        QObject::connect(manager, &AppManager::appInstallStarted, &m_listener,
                         [this] { heard << "started"; });
        QObject::connect(manager, &AppManager::appInstallComplete, &m_listener,
                         [this](bool success) { heard << (success ? "complete" : "incomplete"); });
        QObject::connect(manager, &AppManager::appRunFailed, &m_listener,
                         [this](QString text) { heard << text; });
        QObject::connect(manager, &AppManager::runQmlApp, &m_listener,
                         [this](QString path) { heard << path; });
        QObject::connect(manager, &AppManager::runHtmlApp, &m_listener,
                         [this](QString url) { heard << url; });
        return *manager;
    }

    AppsServerComm &catalogue() { return *client().appsServerComm(); }

    QNetworkReply::NetworkError load(const HttpResponse &answer)
    {
        server.answer(cataloguePath, answer);
        std::optional<QNetworkReply::NetworkError> outcome;
        QObject listener;
        QObject::connect(&catalogue(), &AppsServerComm::finishLoad, &listener,
                         [&](auto error) { outcome = error; });
        catalogue().load();
        EXPECT_TRUE(waitUntil([&] { return outcome.has_value(); }));
        return outcome.value_or(QNetworkReply::TimeoutError);
    }

    /// Entries of packApp(); each package is served at "/ID".
    void offer(const QList<QVariantMap> &entries)
    {
        QVariantList list;
        for (QVariantMap entry : entries) {
            const QString path = '/' + entry["app_id"].toString();
            server.answer(path, {200, readFile(entry["package"].toString())});
            entry["package"] = server.url(path);
            list << entry;
        }
        load({200, json::FastWriter().write(QVariant(list)).toUtf8()});
    }

    /// What the manager signals from the request until the app runs or has failed.
    QString launch(const QString &id, const QVariantMap &args = {})
    {
        heard.clear();
        manager().runApp(id, args);
        return outcomeFor(id);
    }

    QString outcomeFor(const QString &id)
    {
        EXPECT_TRUE(waitUntil([&] { return !manager().installProgress(id); }));
        return heard.join(", ");
    }

    /// As an earlier run, or with the marker ".local" a developer, has left it.
    static void place(const QString &id, const QString &marker = ".extracted", int bytes = 0,
                      const QString &version = "1.0", const QString &type = "qml")
    {
        writeFile(appsFolder + id + "/descriptor.xml", descriptorOf(id, version, type));
        writeFile(appsFolder + id + "/data", QByteArray(bytes, 'x'));
        writeFile(appsFolder + id + '/' + marker, {});
    }

    /// The folder of all apps once the disk is at rest, without the file of dates.
    static QString folders()
    {
        EXPECT_TRUE(waitUntil([] { return !namesIn(appsFolder).contains(".draft"); }));
        return namesIn(appsFolder).remove(QRegExp("run_info\\S*")).simplified();
    }

    WebServer server{Deployment::current().serverUrl("/")};
    QStringList heard;

private:
    QObject m_listener;
    bool m_listening = false;
};

} // namespace velmo::test
