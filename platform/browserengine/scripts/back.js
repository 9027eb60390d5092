// Back closes what the page has open; where the page leaves it alone, the host hears of it and leads on. Few
// pages prevent a key that they have used, so what has changed must tell.
(function (host) {
    'use strict';
    const { MutationObserver } = window;

    let departures = 0;
    host.listen(window, 'beforeunload', () => ++departures);
    const place = () => [location.href, history.state, departures];
    const differs = (values, before) => values.some((value, i) => value !== before[i]);
    const isChange = ({ type, target, attributeName, oldValue }) =>
        type === 'childList' || oldValue !== (type === 'attributes' ? target.getAttribute(attributeName) : target.data);
    /// Clocks only write, and animations only style.
    const isStep = ({ type, attributeName, addedNodes, removedNodes }) => type === 'attributes' ?
        attributeName === 'class' : [...addedNodes, ...removedNodes].some(node => node.nodeType === Node.ELEMENT_NODE);

    /// Of the document and of the web components in it.
    const findRoots = (root = document) => [root, ...[...root.querySelectorAll('*')].flatMap(
        ({ shadowRoot }) => shadowRoot ? findRoots(shadowRoot) : [])];
    const findLarge = name => findRoots().flatMap(root => [...root.querySelectorAll(name)]).find(element => {
        const { width, height } = element.getBoundingClientRect();
        return width * height > innerWidth * innerHeight / 2;
    });
    const hasText = ({ children }) =>
        [...children].some(child => child.getClientRects().length && child.innerText?.trim());
    /// Only the host sees what such a page draws.
    const isAllCanvas = () => Boolean(findLarge('canvas')) && !findRoots().some(hasText);

    function watch() {
        const roots = findRoots();
        const focus = () => roots.flatMap(({ activeElement }) => [activeElement, activeElement?.value]);
        const placeBefore = place();
        const focusBefore = focus();
        const film = !isAllCanvas() && findLarge('video');
        // What changes before the next timer is the key's doing. Some frameworks take a little longer.
        let changed = false;
        let isLate = false;
        const observer = new MutationObserver(changes => changed ||= changes.some(
            change => isChange(change) && (!isLate || isStep(change))));
        for (const root of roots)
            observer.observe(root, { subtree: true, childList: true, attributeOldValue: true, characterDataOldValue: true });
        host.later(() => { isLate = true; });
        host.later(() => observer.disconnect(), host.timeToAnswerMs);

        return () => {
            if (differs(place(), placeBefore))
                return true;
            // Any key brings up a film's controls, so that is no answer until the film has gone.
            return film ? findLarge('video') !== film : changed || differs(focus(), focusBefore);
        };
    }
    /// The host has taken each picture before the next but one is painted.
    const afterPictures = (count, action) =>
        host.beforePainting(() => count > 0 ? afterPictures(count - 1, action) : action());
    host.onUnusedKey(['Escape', 'Backspace', 'GoBack', 'XF86Back'], watch, () =>
        isAllCanvas() ? afterPictures(2, () => host.ask('page.back', true)) : host.ask('page.back', false));
})
