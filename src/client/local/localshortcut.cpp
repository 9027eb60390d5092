/*
 * Stores what a shortcut shows and tells its listeners of changes. The setters don't compare, so
 * setting the same value again emits the signal too.
 */
#include "localshortcut.h"

namespace velmo {

LocalShortcut::LocalShortcut(const QString &name, const QString &path, const QString &url, QObject *parent)
    : QObject(parent), m_name(name), m_url(url), m_path(path)
{
}

void LocalShortcut::setName(const QString &name)
{
    m_name = name;
    emit nameChanged();
}

void LocalShortcut::setUrl(const QString &url)
{
    m_url = url;
    emit urlChanged();
}

void LocalShortcut::setPath(const QString &path)
{
    m_path = path;
    emit pathChanged();
}

} // namespace velmo

#include "moc_localshortcut.cpp"
