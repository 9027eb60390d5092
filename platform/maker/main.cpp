// Stands in for the maker's servers: listens at each loopback address that the deployment names.

#include "service.h"

#include <kvtree/json.h>

#include <QCoreApplication>
#include <QFile>
#include <QSet>

#include <cstdio>

using namespace velmo;

namespace {

using Endpoint = QPair<QHostAddress, quint16>;

QSet<Endpoint> loopbackEndpoints(const json::Value &deployment)
{
    QStringList urls = deployment.get("pingUrls").toQVariant().toStringList();
    urls << "http://" + deployment.get("serverHost").asQString()
         << deployment.get("updateServer").asQString();

    QSet<Endpoint> endpoints;
    for (const QUrl &url : QUrl::fromStringList(urls)) {
        const QHostAddress address(url.host());
        if (address.isLoopback())
            endpoints.insert({address, quint16(url.port(80))});
    }
    return endpoints;
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);

    QFile file(application.applicationDirPath() + "/../etc/deployment.json");
    json::Value deployment;
    if (!file.open(QIODevice::ReadOnly) || !json::Reader().parse(file.readAll(), deployment)) {
        std::fprintf(stderr, "maker: cannot read %s\n", qPrintable(file.fileName()));
        return 1;
    }

    // The servers share one handler and belong to the application. A single failure to listen ends
    // the program, so "ready" means that all the endpoints accept connections.
    for (const auto &[address, port] : loopbackEndpoints(deployment)) {
        auto *server = new HttpServer(maker::answer, &application);
        if (!server->listen(address, port)) {
            std::fprintf(stderr, "maker: cannot listen at %s:%d: %s\n", qPrintable(address.toString()), port,
                         qPrintable(server->errorString()));
            return 1;
        }
    }
    std::fputs("maker: ready\n", stderr);
    return application.exec();
}
