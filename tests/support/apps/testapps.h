#pragma once

#include <QMap>
#include <QVariantMap>

/// Apps made for one test, with the real tool and the build's keys.
namespace velmo::test {

/// Contents by relative path.
using Files = QMap<QString, QByteArray>;

QByteArray descriptorOf(const QString &id, const QString &version = "1.0", const QString &type = "qml");

/// Puts the app where `maker` offers it, and gives its entry, whose "package" is the path of that file.
/// It is a web app when it has a main.url, and otherwise gets an empty main.qml if it has none.
QVariantMap packApp(const QString &id, const QString &version = "1.0", Files files = {});
/// Changes bytes of the entry's package, as no honest tool would, and signs the result.
void forge(QVariantMap &entry, const QByteArray &before, const QByteArray &after);

/// With the hidden ones, sorted, and joined by blanks.
QString namesIn(const QString &folder);

} // namespace velmo::test
