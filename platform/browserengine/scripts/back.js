// A Back that the page leaves alone. What came of it, the host sees in the window's picture and its address.
(function (host) {
    'use strict';
    let lastKey = null;
    host.listen(window, 'keydown', event => { lastKey = event.repeat ? lastKey : event; }, true);
    /// The host has taken each picture before the next but one is painted. A page that is being left paints none.
    const afterPictures = (count, action) => count > 0 && !host.ask('page.loads')[0] ?
        host.beforePainting(() => afterPictures(count - 1, action)) : action();
    const text = () => document.activeElement?.value;
    host.onUnusedKey(['Escape', 'Backspace', 'GoBack', 'XF86Back'], () => {
        const before = text();
        return () => text() !== before;
    }, key => afterPictures(3, () => key === lastKey && host.ask('page.back')), 60);
})
