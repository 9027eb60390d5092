// WebKit moves the focus with the arrow keys. This lets the host carry it on from one window to another.
(function (host) {
    'use strict';
    if (window !== top)
        return;
    const directions = { ArrowUp: 1, ArrowRight: 2, ArrowDown: 3, ArrowLeft: 4 };
    const items = 'a[href], button, input:not([type=hidden]), select, textarea, [tabindex]:not([tabindex="-1"])';
    const highlighted = () => document.activeElement === document.body ? null : document.activeElement;

    host.listen(window, 'focusin', event => event.isTrusted && host.ask('page.highlighted'), true);

    // An arrow has left the window when it has changed nothing, and the page has not claimed it.
    let scrolls = 0;
    host.listen(window, 'scroll', () => ++scrolls, true);
    const situation = () => [highlighted(), highlighted()?.selectionStart, highlighted()?.value, scrolls, scrollX, scrollY];
    host.listen(window, 'keydown', event => {
        const direction = directions[event.key];
        if (!direction || !event.isTrusted)
            return;
        const before = situation();
        host.beforePainting(() => {
            if (event.defaultPrevented || situation().some((value, i) => value !== before[i]))
                return;
            const box = highlighted()?.getBoundingClientRect();
            host.ask('page.left', direction, box ? box.left + box.width / 2 : 0);
        });
    }, true);

    // WebKit's arrows never leave a text field or a slider, unless it is locked.
    function leadsOut({ localName, type, value, selectionStart, selectionEnd }, key) {
        if (localName === 'input' && (key === 'ArrowUp' || key === 'ArrowDown'))
            return type !== 'number';
        if (type === 'range')
            return false;
        return key === 'ArrowUp' || key === 'ArrowLeft' ? !selectionStart : (selectionEnd ?? value.length) === value.length;
    }
    host.listen(window, 'keydown', event => {
        const field = highlighted();
        if (!directions[event.key] || !event.isTrusted || event.defaultPrevented ||
            !field?.matches('input:read-write, input[type=range], textarea:read-write') || !leadsOut(field, event.key))
            return;
        const lock = field.type === 'range' ? 'disabled' : 'readOnly';
        field[lock] = true;
        host.later(() => { field[lock] = false; });
    });

    host.on('highlight.clear', () => highlighted()?.blur());

    host.on('highlight.next', (direction, x, y) => {
        const gap = (point, from, to) => Math.max(from - point, point - to, 0);
        let nearest = null;
        let least = Infinity;
        for (const item of document.querySelectorAll(items)) {
            const { left, top, right, bottom, width } = item.getBoundingClientRect();
            const liesAhead = [top < y, right > x, bottom > y, left < x][direction - 1];
            const distance = gap(x, left, right) + gap(y, top, bottom);
            if (width > 0 && !item.disabled && liesAhead && distance < least)
                [nearest, least] = [item, distance];
        }
        nearest?.focus();
    });
})
