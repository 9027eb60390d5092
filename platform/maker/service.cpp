/*
 * Answers HTTP requests by their path alone, whatever the method. The time, the app catalogue and
 * the update offer are built as QVariant trees and go out through jsonResponse, while apps and
 * images are sent as files. Nothing is kept between requests: folders, files and the environment
 * are read each time.
 */
#include "service.h"

#include "catalogue.h"

#include <kvtree/json.h>

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QMimeDatabase>
#include <QTcpSocket>
#include <QVersionNumber>

namespace velmo::maker {

namespace {

constexpr char imageFolder[] = "/data/maker";
constexpr char imageUrlPath[] = "/images/";
constexpr char appsUrlPath[] = "/apps/";

QString httpDate()
{
    // The C locale keeps the names of days and months English whatever the system's language is.
    return QLocale::c().toString(QDateTime::currentDateTimeUtc(), "ddd, dd MMM yyyy hh:mm:ss 'GMT'");
}

HttpResponse jsonResponse(const QVariant &content)
{
    return {200,
            json::FastWriter().write(content).toUtf8(),
            {"Content-Type: application/json", "Cache-Control: no-store", "Date: " + httpDate().toUtf8()}};
}

QVariantMap timeAndZone()
{
    QVariantMap content{{"gmt", httpDate()}};
    if (!qEnvironmentVariableIsEmpty("PC_TIME_ZONE"))
        content["time_zone"] = qEnvironmentVariable("PC_TIME_ZONE");
    return content;
}

QVersionNumber versionOf(const QFileInfo &image)
{
    // Parsing stops at the first part that isn't a number, so "2.5.0.1.iso" gives 2.5.0.1.
    return QVersionNumber::fromString(image.fileName());
}

/// The image of the highest version; one that does not exist when there is none.
QFileInfo newestImage()
{
    QFileInfo newest;
    for (const QFileInfo &image : QDir(imageFolder).entryInfoList({"*.iso"}, QDir::Files)) {
        // Versions compare number by number, so 2.10 beats 2.9. A name that doesn't begin with a
        // number has a null version and is never chosen.
        if (versionOf(newest) < versionOf(image))
            newest = image;
    }
    return newest;
}

QVariantMap updateOffer(const QString &host)
{
    const QFileInfo image = newestImage();
    QFile file(image.filePath());
    QCryptographicHash digest(QCryptographicHash::Md5);
    // The digest takes in the whole image on every request, so a large one delays the answer.
    // Without a readable image the reply holds "success" and no version.
    if (!image.exists() || !file.open(QIODevice::ReadOnly) || !digest.addData(&file))
        return {{"success", true}};

    return {{"version_type", "stable"},
            {"version", versionOf(image).toString()},
            {"url", "http://" + host + imageUrlPath + QUrl::toPercentEncoding(image.fileName())},
            {"size", file.size()},
            {"signature", QString(digest.result().toHex())},
            {"status", "released"},
            {"required_version", "0.0.0.0"},
            {"description", image.fileName()}};
}

void sendTyped(QTcpSocket *socket, const QString &path)
{
    // The type comes from the name's ending, without opening the file. An empty path, which
    // appFile returns for what it refuses, fails to open in sendFile and so becomes a 404.
    const QString type = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name();
    HttpResponse{200, {}, {"Content-Type: " + type.toUtf8()}}.sendFile(socket, path);
}

} // namespace

// The links in the catalogue and the update offer are built from the request's Host header, so the
// client comes back to the address that it has just used. For apps, section 2 onwards drops the
// prefix: "/apps/radio/a.js" becomes "radio/a.js". For images, just the last part of the path
// counts, looked up in the image folder.
void answer(const HttpRequest &request, QTcpSocket *socket)
{
    const QString path = request.url.path();
    if (path == "/" || path == "/api/gettz")
        jsonResponse(timeAndZone()).send(socket);
    else if (path == "/api/hx7100apps")
        jsonResponse(catalogue(QUrl("http://" + request.headers["host"] + appsUrlPath))).send(socket);
    else if (path.startsWith(appsUrlPath))
        sendTyped(socket, appFile(path.section('/', 2)));
    else if (path == "/api/hx7100upgrade")
        jsonResponse(updateOffer(request.headers["host"])).send(socket);
    else if (path.startsWith(imageUrlPath) && path.endsWith(".iso"))
        HttpResponse().sendFile(socket, QDir(imageFolder).filePath(QFileInfo(path).fileName()));
    else
        HttpResponse{404}.send(socket);
}

} // namespace velmo::maker
