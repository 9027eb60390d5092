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

    // WebKit takes items that touch for overlapping ones, and of a list without gaps goes to the last in view. This
    // is there first, though after the page's own handlers.
    const slack = 2;
    /// By how much two boxes overlap in width and in height; negative where there is a gap.
    const overlap = (a, b) => [Math.min(a.right, b.right) - Math.max(a.left, b.left),
        Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top)];
    const touch = (a, b) => Math.abs(Math.min(...overlap(a, b))) < slack && Math.max(...overlap(a, b)) > slack;
    const isInView = (item, { left, top, width, height }) =>
        item.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    const edge = direction => [new DOMRect(0, innerHeight, innerWidth, 0), new DOMRect(0, 0, 0, innerHeight),
        new DOMRect(0, 0, innerWidth, 0), new DOMRect(innerWidth, 0, 0, innerHeight)][direction - 1];

    function step(event) {
        const direction = directions[event.key];
        if (!direction || !event.isTrusted || event.defaultPrevented || highlighted()?.matches('input, select, textarea'))
            return;
        const from = highlighted()?.getBoundingClientRect() ?? edge(direction);
        const distanceTo = ({ left, top, right, bottom }) =>
            [from.top - bottom, left - from.right, top - from.bottom, from.left - right][direction - 1];
        const boxes = new Map([...document.querySelectorAll(items)].map(item => [item, item.getBoundingClientRect()]));
        const [next, box] = [...boxes]
            .filter(([, other]) => distanceTo(other) > -slack && overlap(from, other)[(direction + 1) % 2] > slack)
            .sort(([, one], [, other]) => distanceTo(one) - distanceTo(other))[0] ?? [];
        if (next && (touch(from, box) || isInView(next, box)) && [...boxes.values()].some(other => touch(box, other)) &&
            host.ask('page.navigates')[0]) {
            next.focus();
            highlighted() === next && event.preventDefault();
        }
    }
    host.listen(window, 'keydown', event => directions[event.key] &&
        host.listen(window, 'keydown', step, { once: true }), true);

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
