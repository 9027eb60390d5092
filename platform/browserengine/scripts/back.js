// A Back that the page leaves alone. What came of it, the host sees in the window's picture and its address.
(function (host) {
    'use strict';
    let lastKey = null;
    host.listen(window, 'keydown', event => { lastKey = event.repeat ? lastKey : event; }, true);
    /// The host has taken each picture before the next but one is painted.
    const afterPictures = (count, action) => count > 0 && !host.ask('page.isLeft')[0] ?
        host.beforePainting(() => afterPictures(count - 1, action)) : action();
    /// Some show nothing at first.
    const hasBegunToMove = () => document.getAnimations().some(
        ({ startTime, timeline }) => startTime > timeline.currentTime - 1000);
    const judge = key => afterPictures(3, () => {
        if (key === lastKey && host.ask('page.back', hasBegunToMove())[0])
            host.later(() => judge(key), 50);
    });
    const text = () => document.activeElement?.value;
    host.onUnusedKey(['Escape', 'Backspace', 'GoBack', 'XF86Back'], () => {
        const before = text();
        return () => text() !== before;
    }, judge, 60);
})
