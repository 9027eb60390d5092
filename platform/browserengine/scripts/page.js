// What a page can tell the host, and what the host wants to know about a page.
(function (host) {
    'use strict';
    // A shared worker's requests would pass by the check that keeps a local page to its folder.
    if (origin === 'file://')
        delete window.SharedWorker;

    // WebKit names the remote's one key for both after its first half.
    const key = Object.getOwnPropertyDescriptor(KeyboardEvent.prototype, 'key');
    Object.defineProperty(KeyboardEvent.prototype, 'key', {
        ...key,
        get() {
            const name = key.get.call(this);
            return name === 'MediaPlay' && this.isTrusted ? 'MediaPlayPause' : name;
        },
    });

    if (window !== top)
        return;
    const longestText = 4096;
    host.define('opera', {
        postPlatformMessage(text) { host.ask('page.message', String(text).slice(0, longestText)); },
    });
    // Also where a browser would refuse, since this is how an app for televisions ends.
    host.define('close', function close() { host.ask('page.close'); });

    host.listen(document, 'DOMContentLoaded', () => {
        const viewport = document.querySelector('meta[name=viewport]')?.content ?? '';
        host.ask('page.viewport', Number(/(?:^|[\s,;])width\s*=\s*(\d+)/.exec(viewport)?.[1] ?? 0));
        const icon = document.querySelector('link[rel~=icon]')?.href;
        if (icon && icon.length <= longestText)
            host.ask('page.icon', icon);
    }, { once: true });
})
