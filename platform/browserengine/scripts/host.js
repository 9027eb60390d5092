// Makes the object through which the engine's other scripts reach the host. The page never sees it; and
// whatever a page may do to these scripts, the host gives a document only what that document may have.
(function (ask, leave, userAgent) {
    'use strict';
    const handlers = Object.create(null);
    const { setTimeout, setInterval, clearInterval, requestAnimationFrame, MutationObserver, ShadowRoot } = window;
    const listen = Function.prototype.call.bind(EventTarget.prototype.addEventListener);

    // WebKit goes on with a page's own handlers after this one.
    listen(window, 'pagehide', event => event.isTrusted && leave(), true);

    const watchers = [];
    const observer = new MutationObserver(changes => {
        const roots = new Set(changes.map(({ target }) => target.getRootNode()));
        const shadows = [...roots].filter(root => root instanceof ShadowRoot);
        watchers.forEach(watcher => watcher(shadows));
    });
    const observe = root => observer.observe(root, { childList: true, subtree: true });
    const { attachShadow } = Element.prototype;
    Element.prototype.attachShadow = function (options) {
        const root = attachShadow.call(this, options);
        observe(root);
        return root;
    };

    return {
        userAgent,
        /// Takes a name and primitive values, waits, and answers an array: an empty one for a refusal.
        ask,
        /// For the host's callbacks and notices of that name.
        on(name, handler) { handlers[name] = handler; },
        receive(name, ...values) { handlers[name]?.(...values); },

        // As they were before the page could replace them.
        listen,
        later: (action, milliseconds) => setTimeout(action, milliseconds),
        beforePainting: action => requestAnimationFrame(action),
        /// Repeats the action for as long as it answers true.
        repeat(milliseconds, action) {
            const timer = setInterval(() => action() || clearInterval(timer), milliseconds);
        },
        /// Whenever elements have come or gone. It takes the shadow roots in which they have.
        watchElements(watcher) {
            if (watchers.push(watcher) === 1)
                observe(document);
        },
        /// Lets elements of that interface have members that it doesn't know.
        intercept(elementInterface, traps) {
            const parent = Object.getPrototypeOf(elementInterface.prototype);
            Object.setPrototypeOf(elementInterface.prototype, new Proxy(Object.create(parent), traps));
        },
        /// Gives that attribute of the interface another value, made of its own and the object.
        amend(owner, name, amended) {
            const member = Object.getOwnPropertyDescriptor(owner.prototype, name);
            Object.defineProperty(owner.prototype, name, { ...member, get() { return amended(member.get.call(this), this); } });
        },
        define(name, value) {
            Object.defineProperty(window, name, { value, writable: true, configurable: true });
        },
    };
})
