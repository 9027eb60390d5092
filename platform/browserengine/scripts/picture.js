// What a <video> shows: its size, its poster, and the hole in the page through which the film is seen.
// page.css turns the properties that are set here into a look.
(function (host) {
    'use strict';
    const { getComputedStyle, MutationObserver } = window;
    const nowhere = { left: 0, top: 0, right: 0, bottom: 0 };
    const edges = ({ left, top, right, bottom }) => [left, top, right, bottom];

    function contentBox(element, style) {
        const box = element.getBoundingClientRect();
        const inset = side => parseFloat(style[`border${side}Width`]) + parseFloat(style[`padding${side}`]);
        return {
            left: box.left + inset('Left'), top: box.top + inset('Top'),
            right: box.right - inset('Right'), bottom: box.bottom - inset('Bottom'),
        };
    }

    function fitted(box, width, height, fit) {
        const across = (box.right - box.left) / width;
        const down = (box.bottom - box.top) / height;
        if (fit === 'fill')
            return box;
        const scale = fit === 'cover' ? Math.max(across, down) : Math.min(across, down);
        const left = (box.left + box.right - width * scale) / 2;
        const top = (box.top + box.bottom - height * scale) / 2;
        return { left, top, right: left + width * scale, bottom: top + height * scale };
    }

    // Where this document lies in the top one, which tells it: a frame of another origin can't look.
    const whereAmI = 'browserengine: where am I?';
    const youAreAt = 'browserengine: you are at';
    let offset = window === top ? { x: 0, y: 0 } : null;
    const askParent = () => window !== top && parent.postMessage(whereAmI, '*');
    host.listen(window, 'message', event => {
        if (event.data === whereAmI) {
            const frame = [...document.querySelectorAll('iframe, frame')].find(frame => frame.contentWindow === event.source);
            const box = frame && contentBox(frame, getComputedStyle(frame));
            if (box && offset)
                event.source.postMessage([youAreAt, box.left + offset.x, box.top + offset.y], '*');
            askParent();
        } else if (event.source === parent && event.data?.[0] === youAreAt) {
            offset = { x: Number(event.data[1]), y: Number(event.data[2]) };
            follow?.();
        } else {
            return;
        }
        event.stopImmediatePropagation();
    }, true);
    const inWindow = box => edges(box).map((edge, i) => edge + (i % 2 ? offset.y : offset.x));

    // The film follows its element in the same frame in which the page moves or covers it. What no event
    // tells of, it finds out a little later.
    let follow = null;
    let followsSoon = false;
    function followSoon() {
        if (!follow || followsSoon)
            return;
        followsSoon = true;
        host.beforePainting(() => {
            followsSoon = false;
            follow?.();
        });
    }
    const changes = new MutationObserver(followSoon);
    for (const name of ['scroll', 'resize', 'transitionrun', 'animationstart', 'webkitfullscreenchange'])
        host.listen(window, name, followSoon, true);

    host.Picture = class {
        #element;
        #width = 0;
        #height = 0;
        /// Tells the host where the film goes; null while none shows.
        #place = null;
        #placed = '';
        #filmSize = '';

        constructor(element) {
            this.#element = element;
            this.dress();
        }

        setSize(width, height) {
            [this.#width, this.#height] = [width, height];
            this.dress();
        }

        show(place) {
            if (this.#place)
                return;
            this.#place = place;
            this.#placed = '';
            follow = () => this.#follow();
            changes.observe(document, { attributes: true, childList: true, subtree: true });
            host.repeat(250, () => this.#place === place && (askParent(), this.#follow(), true));
            askParent();
            this.#follow();
        }

        hide() {
            follow = this.#place = null;
            changes.disconnect();
            this.dress();
        }

        /// From frame to frame while it moves.
        #follow() {
            if (!this.#place || !offset)
                return;
            const style = getComputedStyle(this.#element);
            const shows = this.#element.getClientRects().length && style.visibility === 'visible';
            const box = shows ? contentBox(this.#element, style) : nowhere;
            const film = fitted(box, this.#width, this.#height, style.objectFit);
            const share = (from, to) => `${(100 * (film[to] - film[from]) / (box[to] - box[from]) || 0).toFixed(3)}%`;
            this.#filmSize = `${share('left', 'right')} ${share('top', 'bottom')}`;
            this.dress();

            const place = [...inWindow(film), ...inWindow(box)];
            if (String(place) !== this.#placed) {
                this.#placed = String(place);
                this.#place(place);
                followSoon();
            }
        }

        /// Also mends what the page may have wiped out of the element's style.
        dress() {
            const element = this.#element;
            const length = name => {
                const [, number, percent] = /^\s*(\d+(?:\.\d+)?)(%?)/.exec(element.getAttribute(name) ?? '') ?? [];
                return number ? number + (percent || 'px') : '';
            };
            const poster = element.poster;
            const properties = {
                '--video-width': length('width') || (length('height') ? 'auto' : this.#width ? `${this.#width}px` : ''),
                '--video-height': length('height'),
                '--video-ratio': this.#width ? `${this.#width} / ${this.#height}` : '',
                '--video-poster': poster && `url(${JSON.stringify(poster)})`,
                '--video-film': this.#place ? this.#filmSize : '',
            };
            for (const [name, value] of Object.entries(properties)) {
                if (element.style.getPropertyValue(name) !== value)
                    element.style.setProperty(name, value);
            }
        }
    };
})
