#pragma once

#include "clienttest.h"
#include "local/localmedia.h"

#include <QDir>
#include <QSignalSpy>

namespace velmo::test {

/// Keeps every folder read from starting for as long as it lives, like a disk that is spinning up.
using SlowDisk = Worker::Pause;

/// The application's media browser, with the sticks "usb1" and "usb10".
struct Browser : testing::Test {
    static LocalMedia &start()
    {
        for (const char *name :
             {"Gamma.MP3", "alpha.mkv", "Beta.jpg", "notes.txt", ".hidden.mp3", "mp3",
              "System Volume Information/WPSettings.dat", "films.txt/b.ts", "films.txt/a.avi", "omega.flac"})
            writeFile(QString("/media/usb1/") + name, "");
        writeFile("/media/usb10/films.txt/c.mp4", "");
        return *client().localMedia();
    }

    static void fill(const QString &folder, int count)
    {
        for (int i = 0; i < count; ++i)
            writeFile(QString("%1/%2.mp3").arg(folder).arg(i, 5, 10, QChar('0')), "");
    }

    LocalSource *entry(const QString &name) const
    {
        return static_cast<LocalSource *>(media.ls().value(media.getFileIndexByName(name)));
    }
    void enter(const QString &name)
    {
        media.chdir(entry(name));
        ASSERT_TRUE(listed.wait(20'000));
    }
    QString names() const
    {
        QStringList names;
        for (const QObject *file : media.ls())
            names.append(file->property("name").toString());
        return names.join(' ');
    }
    QString path() const { return media.directory()->property("path").toString(); }

    LocalMedia &media = start();
    QSignalSpy listed{&media, &LocalMedia::filesChanged};
    QSignalSpy failed{&media, &LocalMedia::errorChanged};
};

/// Deletes what waits for the event loop to do so.
inline void collectGarbage()
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

} // namespace velmo::test
