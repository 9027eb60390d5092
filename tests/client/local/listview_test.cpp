/*
 * Shows the browser's files in a real QML list and scrolls through it while other folders are
 * opened, cancelled or not found. The entries on screen must stay alive and unchanged until
 * another folder has been read.
 */
#include "browser.h"

#include <QPointer>
#include <QQmlContext>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>

using namespace velmo;
using namespace velmo::test;

TEST_F(Browser, AListOfTenThousandIsScrolledWhileOtherFoldersLoad)
{
    fill("/media/usb10", 10'000);
    // The script's own garbage collection runs between scrolling and reading the name, so an entry
    // that QML took for its own would be gone by then.
    writeFile("/tmp/list.qml", R"(
        import QtQuick 2.15
        ListView {
            width: 400; height: 400
            model: media.files
            delegate: Text { height: 40; text: modelData.name }
            function nameAt(index) {
                positionViewAtIndex(index, ListView.Center)
                gc()
                return itemAtIndex(index).text
            }
        })");
    QQuickView view;
    view.rootContext()->setContextProperty("media", &media);
    view.setSource(QUrl("file:///tmp/list.qml"));
    view.show();
    ASSERT_TRUE(view.rootObject());
    const auto nameAt = [&](int index) {
        collectGarbage();
        QVariant name;
        QMetaObject::invokeMethod(view.rootObject(), "nameAt", Q_RETURN_ARG(QVariant, name),
                                  Q_ARG(QVariant, index));
        return name.toString();
    };
    const auto scroll = [&] {
        for (const int index : {0, 9999, 1234, 5000}) {
            EXPECT_EQ(nameAt(index), QString("%1.mp3").arg(index, 5, 10, QChar('0')));
            runFor(20ms);
        }
    };

    enter("usb10");
    // The 10,000 files and the folder films.txt.
    ASSERT_EQ(media.ls().size(), 10'001);
    const QPointer<LocalSource> shown = entry("00007.mp3");
    {
        const SlowDisk slow;
        media.chdir(entry("films.txt"));
        scroll();
        media.chdirCancel();
    }
    scroll();
    media.gotoShortcut("USB:///media/gone", "/media/gone", "gone");
    scroll();

    // Leads from the missing folder to films.txt, although reading that one was cancelled.
    media.chdirParent();
    ASSERT_TRUE(listed.wait(patience.count()));
    EXPECT_EQ(nameAt(0), "c.mp4");
    // Once the new list is shown, the old folder's entries have to be released.
    EXPECT_FALSE(shown);
}
