// The remote's keys: what they are called, and what becomes of one that the page leaves alone.
(function (host) {
    'use strict';
    const { MutationObserver } = window;
    const now = performance.now.bind(performance);
    /// A page may answer a key a little later, as frameworks do.
    const timeToAnswerMs = 100;

    /// What pages see of those that WebKit knows by no other name than their `code`.
    const names = { MediaPlayPause: ['MediaPlayPause', 179], F21: ['GoBack', 461], F22: ['XF86Back', 10009] };
    for (const [owner, name, i] of [[KeyboardEvent, 'key', 0], [KeyboardEvent, 'keyCode', 1], [UIEvent, 'which', 1]])
        host.amend(owner, name, (own, event) => names[event.code]?.[i] ?? own);

    /// `watch` is called as one of the keys goes down, and answers a function that tells whether the page has
    /// answered it. `act` follows once the key is up, unless the page has done so or has prevented it.
    host.onUnusedKey = (keys, watch, act) => {
        let press = null;
        host.listen(window, 'keydown', event => {
            if (event.isTrusted && !event.repeat && keys.includes(event.key))
                press = { event, isAnswered: watch(), time: now() };
        }, true);
        host.listen(window, 'keyup', event => {
            if (!event.isTrusted || event.key !== press?.event.key)
                return;
            const { event: down, isAnswered, time } = press;
            press = null;
            const unused = () => !down.defaultPrevented && !event.defaultPrevented && !isAnswered();
            host.later(() => unused() && act(), Math.max(time + timeToAnswerMs - now(), 0));
        }, true);
    };

    let departures = 0;
    host.listen(window, 'beforeunload', () => ++departures);
    const place = () => [location.href, departures, document.activeElement, document.activeElement?.value];

    const hasChanged = ({ type, target, attributeName, oldValue }) =>
        type === 'childList' || oldValue !== (type === 'attributes' ? target.getAttribute(attributeName) : target.data);

    host.onUnusedKey(['Escape', 'Backspace', 'GoBack', 'XF86Back'], () => {
        const before = place();
        // What changes before the next timer is the key's doing; later it may be a clock, or a film's progress.
        let changed = false;
        const observer = new MutationObserver(changes => changed ||= changes.some(hasChanged));
        observer.observe(document, { subtree: true, childList: true, attributeOldValue: true, characterDataOldValue: true });
        host.later(() => observer.disconnect());
        return () => changed || place().some((value, i) => value !== before[i]);
    }, () => host.ask('page.back'));
})
