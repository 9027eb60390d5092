// What a page can tell the host, and what the host wants to know about a page.
(function (host) {
    'use strict';
    // A shared worker's requests would pass by the check that keeps a local page to its folder.
    if (!location.protocol.startsWith('http'))
        delete window.SharedWorker;

    host.amend(Navigator, 'userAgent', () => host.userAgent);
    // WebKit has no status for a file that it has read, which pages take for a failure.
    for (const [owner, address] of [[Response, 'url'], [XMLHttpRequest, 'responseURL']])
        host.amend(owner, 'status', (own, answer) => own || (answer[address].startsWith('file:') ? 200 : 0));
    host.amend(Response, 'ok', (own, { status }) => status >= 200 && status < 300);

    // The log takes only the first part of a message.
    const textOf = value => { try { return String(value) } catch { return typeof value } };
    for (const level of ['debug', 'error', 'info', 'log', 'warn']) {
        const write = console[level].bind(console);
        console[level] = (...parts) => write(parts.map(textOf).join(' '));
    }

    if (window !== top)
        return;
    const longestText = 4096;
    host.define('opera', {
        postPlatformMessage(text) { host.ask('page.message', String(text).slice(0, longestText)); },
    });
    // Also where a browser would refuse, since this is how an app for televisions ends.
    host.define('close', function close() { host.ask('page.close'); });

    host.listen(window, 'load', () => host.beforePainting(() => host.ask('page.painting')), { once: true });

    // As soon as the tag is there, since the page's scripts may measure the window.
    let viewport = null;
    function followViewport() {
        const tag = document.head?.querySelector('meta[name=viewport]');
        const width = Number(/(?:^|[\s,;])width\s*=\s*(\d+)/.exec(tag?.content)?.[1] ?? 0);
        if (width !== viewport && (tag || document.readyState !== 'loading'))
            host.ask('page.viewport', viewport = width);
    }
    host.watchElements(followViewport);
    host.listen(document, 'DOMContentLoaded', () => {
        host.ask('page.parsed');
        followViewport();
        const icon = document.querySelector('link[rel~=icon]')?.href;
        if (icon && icon.length <= longestText)
            host.ask('page.icon', icon);
    }, { once: true });
})
