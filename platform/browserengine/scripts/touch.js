// WebKit takes every box for a touch screen, for which pages show other controls.
(function (host) {
    'use strict';
    for (const owner of [window, Document.prototype, HTMLElement.prototype, SVGElement.prototype]) {
        for (const name of Object.getOwnPropertyNames(owner).filter(name => name.startsWith('ontouch')))
            delete owner[name];
    }

    /// To WebKit the pointer is coarse, so that nothing else is true.
    const withoutTouch = query => String(query).replace(/(pointer\s*:\s*)coarse/gi, '$1none');
    const { matchMedia } = window;
    host.define('matchMedia', query => matchMedia.call(window, withoutTouch(query)));

    function adapt(sheet) {
        if (sheet.media?.mediaText.includes('coarse'))
            sheet.media.mediaText = withoutTouch(sheet.media.mediaText);
        let rules = [];
        try {
            rules = sheet.cssRules ?? [];
        } catch { // It is another site's.
        }
        for (const rule of rules)
            (rule.media || rule.cssRules) && adapt(rule.styleSheet ?? rule);
    }
    const adapted = new WeakSet();
    host.watchElements(roots => {
        for (const { styleSheets } of [document, ...roots]) {
            for (const sheet of [...styleSheets].filter(sheet => !adapted.has(sheet))) {
                adapted.add(sheet);
                adapt(sheet);
            }
        }
    });
    // It may have had no rules yet.
    host.listen(document, 'load', ({ target }) => target.sheet && adapt(target.sheet), true);
})
