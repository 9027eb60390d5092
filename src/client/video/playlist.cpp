/*
 * Keeps a list of media objects and moves a current index through it. next() and previous() only
 * work out the neighbour and the wrap target; step() applies the play and repeat modes, and
 * setCurrentIndex() makes the change, marks the entry as played and emits the signal.
 */
#include "playlist.h"

#include "local/localsource.h"

#include <QQmlEngine>
#include <QRandomGenerator>

#include <algorithm>

namespace velmo {

Playlist::Playlist(QObject *parent) : QObject(parent) {}

void Playlist::setPlayMode(PlaylistPlayMode mode)
{
    // The member already holds the new value when the signal goes out, so a slot that reads it
    // back is right.
    if (std::exchange(m_playMode, mode) != mode)
        emit playModeChanged();
}

void Playlist::setRepeat(PlaylistRepeatMode mode)
{
    if (std::exchange(m_repeat, mode) != mode)
        emit repeatChanged();
}

void Playlist::setSingleItem(bool single)
{
    if (std::exchange(m_singleItem, single) != single)
        emit singleItemChanged();
}

void Playlist::append(QObject *source)
{
    Entry entry{source, nullptr};
    // The lock gives null for an object that no shared_ptr owns, and the share then stays empty.
    if (auto *local = qobject_cast<LocalSource *>(source))
        entry.share = local->weak_from_this().lock();
    // QML would otherwise take over a parentless object that at() hands to it.
    if (QQmlEngine::objectOwnership(source) == QQmlEngine::CppOwnership)
        QQmlEngine::setObjectOwnership(source, QQmlEngine::CppOwnership);
    m_entries.append(entry);
    emit countChanged();
}

QObject *Playlist::at(int index) const
{
    return m_entries.value(index).source;
}

void Playlist::clear()
{
    // The entries outlive the signal, on which the interface lets go of them.
    const QVector<Entry> removed = std::exchange(m_entries, {});
    m_currentIndex = -1;
    m_singleItem = false;
    emit currentIndexChanged();
}

void Playlist::setCurrentIndex(int index)
{
    if (index == m_currentIndex || index < -1 || index >= count())
        return;
    if (index != -1)
        m_entries[index].played = true;
    m_currentIndex = index;
    emit currentIndexChanged();
}

void Playlist::setCurrentIndexByVirtualUrl(const QString &virtualUrl)
{
    for (int index = 0; index < count(); ++index) {
        auto *source = qobject_cast<LocalSource *>(at(index));
        if (source && source->virtualUrl == virtualUrl)
            return setCurrentIndex(index);
    }
}

int Playlist::next()
{
    // With nothing chosen the index is -1, so this starts at entry 0.
    return step(m_currentIndex + 1, 0);
}

int Playlist::previous()
{
    return step(m_currentIndex - 1, count() - 1);
}

int Playlist::step(int neighbour, int wrapped)
{
    if (m_entries.isEmpty())
        return m_currentIndex;

    // Shuffle is tested first, so the repeat modes have no effect while it is on.
    if (m_playMode == PlaylistPlayModeShuffle)
        setCurrentIndex(QRandomGenerator::global()->bounded(count()));
    else if (m_repeat == PlaylistRepeatModeOne)
        return m_currentIndex;
    else if (neighbour >= 0 && neighbour < count())
        setCurrentIndex(neighbour);
    else
        setCurrentIndex(m_repeat == PlaylistRepeatModeAll ? wrapped : -1);
    return m_currentIndex;
}

bool Playlist::isFirstPlayedItem() const
{
    // Counts entries, not plays: one entry played twice still gives true.
    return std::count_if(m_entries.begin(), m_entries.end(),
                         [](const Entry &entry) { return entry.played; }) == 1;
}

} // namespace velmo

#include "moc_playlist.cpp"
