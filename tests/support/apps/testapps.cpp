/*
 * Packs small apps with the packing tool and reads back the entry that the tool leaves on the
 * shelf. A test can pass such an entry on as it is, or first run it through forge(), which changes
 * the package file and keeps its signature in step.
 */
#include "testapps.h"

#include <kvtree/json.h>
#include <support/program.h>

#include <QDir>
#include <QTemporaryDir>

namespace velmo::test {

namespace {

const QString tools = "/opt/velmo/tests/apps/";
const QString shelf = "/data/maker/apps/";

} // namespace

QByteArray descriptorOf(const QString &id, const QString &version, const QString &type)
{
    // The values go in unescaped, so they must not hold characters that XML reserves. One arg()
    // call with three values leaves a "%2" inside a value alone.
    return QString("<app><id>%1</id><version>%2</version><type>%3</type></app>")
        .arg(id, version, type)
        .toUtf8();
}

QVariantMap packApp(const QString &id, const QString &version, Files files)
{
    const bool web = files.contains("main.url");
    // `files` is the caller's copy by value. A descriptor or listing among them is replaced here.
    files["descriptor.xml"] = descriptorOf(id, version, web ? "html" : "qml");
    files["listing.json"] = R"({"featured": true})";
    if (!web && !files.contains("main.qml"))
        files["main.qml"] = "import QtQuick 2.15\nItem {}";
    const QTemporaryDir folder;
    for (auto file = files.begin(); file != files.end(); ++file)
        writeFile(folder.filePath(file.key()), *file);

    const Outcome packing = run({tools + "pack-app", "--keys", tools, folder.path(), shelf});
    EXPECT_EQ(packing.status, 0) << qPrintable(packing.output);
    json::Value root;
    json::Reader().parse(readFile(shelf + id + "/entry.json"), root);
    QVariantMap entry = root.toQVariant().toMap();
    // The entry names the package relative to the app's folder on the shelf; forge() needs the
    // full path to open it.
    entry["package"] = shelf + id + '/' + entry["package"].toString();
    return entry;
}

void forge(QVariantMap &entry, const QByteArray &before, const QByteArray &after)
{
    const QString package = entry["package"].toString();
    EXPECT_TRUE(readFile(package).contains(before));
    // Replaces each occurrence, not just the first.
    writeFile(package, readFile(package).replace(before, after));
    run({"openssl", "dgst", "-sha256", "-sign", tools + "developer.key", "-out", package + ".sig", package});
    // The entry carries the signature too, so it must follow the changed bytes.
    entry["version_sig"] = QString(readFile(package + ".sig").toBase64());
}

QString namesIn(const QString &folder)
{
    return QDir(folder)
        .entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name)
        .join(' ');
}

} // namespace velmo::test
