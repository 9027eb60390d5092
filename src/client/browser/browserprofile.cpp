/*
 * Gives the browser a place to run: its folder, its environment and a profile that outlasts single
 * runs. The profile receives a copy of the default preferences, which is left alone once it
 * exists, and a link to the language file, which is made anew for each supported language passed
 * in. Failures to copy or link are logged and don't stop the preparation.
 */
#include "browserprofile.h"

#include <basekit/logger.h>

#include <QDir>

namespace velmo {

namespace {

void copyPreferences(const QString &defaults, const char *preferencesFile)
{
    const QFileInfo existing(preferencesFile);
    // Tested before exists(), which follows links and would report a dangling one as missing. A
    // link gives way to a real copy, while a regular file stays with whatever has been changed in
    // it.
    if (existing.isSymLink()) {
        QFile::remove(preferencesFile);
    } else if (existing.exists()) {
        logInfo() << preferencesFile << "exists";
        return;
    }
    if (QFile::copy(defaults, preferencesFile))
        logInfo() << "copied" << defaults << "to" << preferencesFile;
    else
        logError() << "unable to copy" << defaults << "to" << preferencesFile;
}

void linkLanguage(const QString &localeFolder, QLocale::Language language, const char *languageLink)
{
    // Returning here leaves the present link untouched.
    if (language != QLocale::English && language != QLocale::Spanish) {
        logError() << "unknown language, using previous language file";
        return;
    }
    const QString target = localeFolder + (language == QLocale::English ? "en.lng" : "es.lng");
    // link() does not overwrite, so the old link has to go first. In a new profile there is none
    // to remove, and the linking goes on regardless.
    if (!QFile::remove(languageLink))
        logError() << "unable to remove" << languageLink;
    if (QFile::link(target, languageLink))
        logInfo() << "linked" << target << "to" << languageLink;
    else
        logError() << "unable to link" << target << "to" << languageLink;
}

} // namespace

QString browserFolder()
{
    // Without PWD in the environment this gives "/browser/".
    return qEnvironmentVariable("PWD") + "/browser/";
}

QProcessEnvironment browserEnvironment(const QString &folder, const QString &profile)
{
    // Begins with our own variables; those below replace any of the same name. The browser's
    // libraries come before the inherited search path, so they are found first.
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    const std::pair<QString, QString> variables[] = {
        {"FREETYPE_FONT_SET", "YES"},
        {"OPERA_DIR", folder + "/opera_dir"},
        {"OPERA_HOME", profile},
        {"OPERA_WIDGETS", folder + "/widgets"},
        {"LD_LIBRARY_PATH", folder + "/lib:" + environment.value("LD_LIBRARY_PATH")},
        {"OPERA_FONTS", "/usr/share/fonts"},
        {"dfb_clientid", "1"},
        {"OPERA_FB_SIZE", "1280x720"},
        {"sw_picture_decode", "y"},
    };
    for (const auto &[name, value] : variables)
        environment.insert(name, value);
    return environment;
}

void prepareBrowserProfile(const QString &folder, const QString &profile, QLocale::Language language)
{
    // Comes first, since neither copying nor linking creates the folder. An existing folder is
    // fine.
    QDir().mkpath(profile);
    // Log-ins are nobody else's business.
    QFile::setPermissions(profile, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    // The pointer from qPrintable() lives until the end of the statement, which covers the call.
    copyPreferences(folder + "/opera_home/opera.ini", qPrintable(profile + "/opera.ini"));
    linkLanguage(folder + "/opera_dir/locale/", language, qPrintable(profile + "/current.lng"));
}

} // namespace velmo
