// LocalMedia's shortcuts and their place in the local settings.

#include "application.h"
#include "localmedia.h"
#include "localshortcut.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <basekit/qobjecthelper.h>

namespace velmo {

QList<QObject *> LocalMedia::shortcuts() const
{
    return {m_shortcuts.begin(), m_shortcuts.end()};
}

// Appends to what is there, so it must run once, after "Sources" has been added.
void LocalMedia::getLocalsettingsShortcuts()
{
    for (const QVariant &stored : Application::instance()->localSettings()->getShortcuts()) {
        m_shortcuts.append(new LocalShortcut(this));
        QObjectHelper::qvariant2qobject(stored.toMap(), m_shortcuts.last());
    }
}

// Writes the whole list anew after each change and saves it at once.
void LocalMedia::setLocalsettingsShortcuts()
{
    QVariantMap stored;
    for (const LocalShortcut *shortcut : qAsConst(m_shortcuts)) {
        // The constructor makes this one itself; stored, it would appear twice after loading.
        if (shortcut->isSources())
            continue;
        // Two folders may have one name. Loading doesn't look at the keys.
        const QVariant fields = QObjectHelper::qobject2qvariant(shortcut, {"objectName"});
        QString key = shortcut->name();
        // value() returns the fields themselves for a free key, so the loop ends at a key that is
        // free or already holds the same shortcut. Two different folders called "Music" become
        // "Music" and "Music 2", while two equal shortcuts are stored as one.
        for (int number = 2; stored.value(key, fields) != fields; ++number)
            key = shortcut->name() + ' ' + QString::number(number);
        stored.insert(key, fields);
    }
    LocalSettings *settings = Application::instance()->localSettings();
    settings->setShortcuts(stored);
    settings->save();
}

// Takes any LocalSource and returns false for other objects. A missing virtual URL is also written
// back to the entry itself.
bool LocalMedia::addShortcut(QObject *source)
{
    auto *folder = qobject_cast<LocalSource *>(source);
    if (!folder)
        return false;
    if (folder->virtualUrl.isEmpty())
        folder->virtualUrl = buildVirtualUrl(folder);
    logInfo() << "name" << folder->name << "url" << folder->virtualUrl;

    m_shortcuts.append(new LocalShortcut(folder->name, folder->path, folder->virtualUrl, this));
    setLocalsettingsShortcuts();
    emit shortcutsChanged();
    return true;
}

// Removes the first shortcut of that name. Its deletion waits for the event loop, because a view
// may still hold the pointer from shortcuts() until shortcutsChanged() has reached it.
bool LocalMedia::removeShortcut(const QString &name)
{
    const auto found = std::find_if(m_shortcuts.begin(), m_shortcuts.end(),
                                    [&](const LocalShortcut *shortcut) { return shortcut->name() == name; });
    if (found == m_shortcuts.end())
        return false;

    (*found)->deleteLater();
    m_shortcuts.erase(found);
    setLocalsettingsShortcuts();
    emit shortcutsChanged();
    return true;
}

// Builds a temporary folder for chdir(), which copies it. The shortcut's own path and name are set
// after resolveUrl(), so they win over what that filled in, and isFolder is set because chdir()
// refuses anything else. The folder goes on top of the stack, so chdirParent() leads back to where
// the user was.
void LocalMedia::gotoShortcut(const QString &shortcutVirtualUrl, const QString &shortcutPath,
                              const QString &shortcutName)
{
    LocalSource folder;
    resolveUrl(shortcutVirtualUrl, &folder);
    folder.path = shortcutPath;
    folder.pathLabel = shortcutName;
    folder.isFolder = true;
    chdir(&folder);
}

} // namespace velmo
