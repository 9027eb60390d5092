#pragma once

/// What the browser finds when it starts: its environment, and the folder with its preferences.

#include <QLocale>
#include <QProcessEnvironment>

namespace velmo {

/// Where the browser and its engine are installed. Ends with "/".
QString browserFolder();

/// Our own environment, and over it what the browser and its engine read.
QProcessEnvironment browserEnvironment(const QString &folder);

/// Gives the profile the default preferences unless it has its own, and points it at the language's file.
/// A failure is logged; the browser runs without.
void prepareBrowserProfile(const QString &folder, QLocale::Language language);

} // namespace velmo
