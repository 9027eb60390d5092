// The remote's keys: what they are called, and what becomes of one that the page leaves alone.
(function (host) {
    'use strict';
    const now = performance.now.bind(performance);
    /// A page may answer a key a little later, as frameworks do.
    const timeToAnswerMs = 100;
    const timeAfterwardsMs = 30;

    /// What pages see of those that WebKit knows by no other name than their `code`.
    const names = { MediaPlayPause: ['MediaPlayPause', 179], F21: ['GoBack', 461], F22: ['XF86Back', 10009] };
    for (const [owner, name, i] of [[KeyboardEvent, 'key', 0], [KeyboardEvent, 'keyCode', 1], [UIEvent, 'which', 1]])
        host.amend(owner, name, (own, event) => names[event.code]?.[i] ?? own);

    /// `watch` is called as one of the keys goes down and up, and answers a function that tells whether the page
    /// has answered that. `act` follows unless it has, or has prevented the key.
    host.onUnusedKey = (keys, watch, act) => {
        let press = null;
        host.listen(window, 'keydown', event => {
            if (event.isTrusted && !event.repeat && keys.includes(event.key))
                press = { event, wasAnswered: watch(), time: now() };
        }, true);
        host.listen(window, 'keyup', event => {
            if (!event.isTrusted || event.key !== press?.event.key)
                return;
            const { event: down, wasAnswered, time } = press;
            const isAnswered = watch();
            press = null;
            host.later(() => {
                if (!down.defaultPrevented && !event.defaultPrevented && !wasAnswered() && !isAnswered())
                    act();
            }, Math.max(time + timeToAnswerMs - now(), timeAfterwardsMs));
        }, true);
    };

    // WebKit wants the space bar for these, which a remote lacks, and can open no list. Enter would send their form.
    const choices = 'input[type=checkbox], input[type=radio], select:not([multiple])';
    function choose(item) {
        if (item.localName !== 'select')
            return item.click();
        const options = [...item.options].filter(({ disabled }) => !disabled);
        const next = options[(options.indexOf(item.selectedOptions[0]) + 1) % options.length];
        if (next)
            next.selected = true;
        for (const name of ['input', 'change'])
            item.dispatchEvent(new Event(name, { bubbles: true }));
    }
    /// On which Enter has gone down last, if it is one of them.
    let item = null;
    host.listen(window, 'keydown', event => {
        const [target] = event.composedPath();
        if (event.isTrusted && event.key === 'Enter')
            item = target.matches?.(choices) ? target : null;
    }, true);
    host.listen(window, 'keypress', event => item && event.key === 'Enter' && event.preventDefault(), true);
    host.onUnusedKey(['Enter'], () => {
        const [before, checked, value] = [item, item?.checked, item?.value];
        return () => item !== before || item?.checked !== checked || item?.value !== value;
    }, () => item && choose(item));
})
