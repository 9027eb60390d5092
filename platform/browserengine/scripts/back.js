// A Back that the page leaves alone. What came of it, the host sees in the window's picture and its address.
(function (host) {
    'use strict';
    /// The host has taken each picture before the next but one is painted. A page that is being left paints none.
    const afterPictures = (count, action) => count > 0 && !host.ask('page.loads')[0] ?
        host.beforePainting(() => afterPictures(count - 1, action)) : action();
    const text = () => document.activeElement?.value;
    host.onUnusedKey(['Escape', 'Backspace', 'GoBack', 'XF86Back'], () => {
        const before = text();
        return () => text() !== before;
    }, () => afterPictures(3, () => host.ask('page.back')), 60);
})
