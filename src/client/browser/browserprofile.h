#pragma once

/// What the browser finds when it starts: its environment, and the profile, a folder with its preferences and
/// with all that pages store.

#include <QLocale>
#include <QProcessEnvironment>

namespace velmo {

/// Where the browser and its engine are installed. Ends with "/".
QString browserFolder();

/// The profile of pages that are opened by their address.
constexpr char sharedProfile[] = "/data/.persistent/apps/opera";

/// Our own environment, and over it what the browser and its engine read.
QProcessEnvironment browserEnvironment(const QString &folder, const QString &profile);

/// Gives the profile the default preferences unless it has its own, and points it at the language's file.
/// A failure is logged; the browser runs without.
void prepareBrowserProfile(const QString &folder, const QString &profile, QLocale::Language language);

} // namespace velmo
