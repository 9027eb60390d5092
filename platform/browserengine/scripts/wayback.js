// On the way back WebKit loads a page anew. This highlights again what was highlighted there, as soon as it has come.
(function (host) {
    'use strict';
    if (window !== top)
        return;
    const storageKey = () => 'highlight ' + location.href;
    const findAll = ({ localName, id, href }) =>
        [...document.querySelectorAll(localName)].filter(item => item.id === id && item.href === href);

    host.listen(window, 'pagehide', () => {
        const item = document.activeElement;
        if (!item || item === document.body)
            return;
        const { localName, id, href } = item;
        const place = { localName, id, href, index: findAll(item).indexOf(item), x: scrollX, y: scrollY };
        try {
            sessionStorage.setItem(storageKey(), JSON.stringify(place));
        } catch { // It is full, or not for this page.
        }
    });

    if (performance.navigation.type !== PerformanceNavigation.TYPE_BACK_FORWARD)
        return;
    let place = null;
    try {
        place = JSON.parse(sessionStorage.getItem(storageKey()));
        sessionStorage.removeItem(storageKey());
    } catch {
        return;
    }
    /// Until the page is complete, since its own scripts may choose an item first.
    function restore() {
        const item = place && findAll(place)[place.index];
        if (!item)
            return;
        item.focus();
        scrollTo(place.x, place.y);
        if (document.readyState === 'complete')
            place = null;
    }
    host.watchElements(() => place && host.later(restore));
    host.listen(window, 'load', () => host.later(restore));
    host.listen(window, 'keydown', () => { place = null; }, true);
})
