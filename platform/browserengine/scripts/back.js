// Tells the host when the page has had Back. What came of it, the host sees in the window's picture and address.
(function (host) {
    'use strict';
    const names = ['Escape', 'Backspace', 'GoBack', 'XF86Back'];
    /// The host has taken each picture before the next but one is painted.
    const afterPictures = (count, action) =>
        count > 0 ? host.beforePainting(() => afterPictures(count - 1, action)) : action();
    let lastKey = null;
    host.listen(window, 'keydown', event => { lastKey = event.repeat ? lastKey : event; }, true);
    host.listen(window, 'keyup', event => {
        const key = lastKey;
        if (event.isTrusted && names.includes(event.key))
            afterPictures(3, () => key === lastKey &&
                host.ask('page.back', Boolean(key?.defaultPrevented || event.defaultPrevented)));
    }, true);
})
