// A Back that the page leaves alone. What came of it, the host sees in the window's picture and its address.
(function (host) {
    'use strict';
    let lastKey = null;
    host.listen(window, 'keydown', event => { lastKey = event.repeat ? lastKey : event; }, true);
    /// The host has taken each picture before the next but one is painted.
    const afterPictures = (count, action) => count > 0 && !host.ask('page.isLeft')[0] ?
        host.beforePainting(() => afterPictures(count - 1, action)) : action();
    /// Some animations begin late, or too slowly to be seen at first.
    const isAboutToMove = () => document.getAnimations().some(
        ({ effect }) => effect.getComputedTiming().progress < 0.02);
    const judge = key => afterPictures(3, () => {
        if (key === lastKey && host.ask('page.back', isAboutToMove())[0])
            host.later(() => judge(key), 50);
    });
    const text = () => document.activeElement?.value;
    host.onUnusedKey(['Escape', 'Backspace', 'GoBack', 'XF86Back'], () => {
        const before = text();
        return () => text() !== before;
    }, judge, 60);
})
