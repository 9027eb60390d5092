// The interfaces of <video> and <audio>. To WebKit, whose own media is switched off, they are unknown
// elements; each gets its interface when it enters the document or is first used.
(function (host) {
    'use strict';
    const { Reflect, URL, MutationObserver } = window;
    const playbacks = new WeakMap();
    /// Those that were in the document when it last changed.
    const connected = new Set();

    host.resolve = address => {
        try {
            return new URL(address, document.baseURI).href;
        } catch {
            return '';
        }
    };

    class MediaError {}
    host.makeMediaError = (code, message) => Object.assign(new MediaError(), { code, message });

    class TimeRanges {
        #end;
        /// One range from 0, or none.
        constructor(end) { this.#end = end; }
        get length() { return this.#end > 0 ? 1 : 0; }
        start(index) { return this.end(index) && 0; }
        end(index) {
            if (index !== 0 || !this.length)
                throw new DOMException('There is no such range', 'IndexSizeError');
            return this.#end;
        }
    }

    /// There are no subtitles. Players want a <track> to have one of these, but offer none of this kind to the viewer.
    class TextTrack extends EventTarget {
        kind = 'metadata';
        id = '';
        label = '';
        language = '';
        mode = 'disabled';
        cues = null;
        activeCues = null;
        addCue() {}
        removeCue() {}
    }
    const textTracks = new WeakMap();
    Object.defineProperty(HTMLUnknownElement.prototype, 'track', {
        get() {
            if (this.localName === 'track' && !textTracks.has(this))
                textTracks.set(this, new TextTrack());
            return textTracks.get(this);
        },
    });

    class HTMLMediaElement extends HTMLElement {
        static [Symbol.hasInstance](object) {
            adopt(object);
            return Object.prototype.isPrototypeOf.call(this.prototype, object);
        }

        load() { upToDate(this).load(); }
        play() { return upToDate(this).play(); }
        pause() { playbackOf(this).pause(); }
        fastSeek(seconds) { this.currentTime = seconds; }
        canPlayType(type) { return host.canPlayType(type); }

        get currentTime() { return playbackOf(this).currentTime; }
        set currentTime(seconds) {
            if (!Number.isFinite(Number(seconds)))
                throw new TypeError('The time is not finite');
            playbackOf(this).seek(Number(seconds));
        }
        get seekable() { return new TimeRanges(this.duration); }
        get buffered() { return new TimeRanges(this.readyState && Math.min(this.currentTime + 1, this.duration)); }
        get played() { return new TimeRanges(this.currentTime); }
        get preload() { return this.getAttribute('preload') || 'metadata'; }
        set preload(value) { this.setAttribute('preload', value); }
        get textTracks() { return noTracks; }
        addTextTrack() { return new TextTrack(); }
    }
    class HTMLVideoElement extends HTMLMediaElement {}
    class HTMLAudioElement extends HTMLMediaElement {}
    const interfaces = new Map([['video', HTMLVideoElement], ['audio', HTMLAudioElement]]);
    const noTracks = Object.assign(new EventTarget(), { length: 0, *[Symbol.iterator]() {} });

    function addMembers(owner, names, describe) {
        for (const name of names)
            Object.defineProperty(owner.prototype, name, { ...describe(name), enumerable: true, configurable: true });
    }
    const state = name => ({ get() { return playbackOf(this)[name]; } });
    const flag = name => ({
        get() { return this.hasAttribute(name); },
        set(on) { this.toggleAttribute(name, Boolean(on)); },
    });
    const attribute = read => name => ({
        get() { return read(this.getAttribute(name)); },
        set(value) {
            this.setAttribute(name, value);
            notice(observer.takeRecords());
        },
    });
    const address = attribute(text => text ? host.resolve(text) : '');
    /// The video backend has no use for these; they only keep their value.
    const setting = (type, initial, event) => name => {
        const values = new WeakMap();
        return {
            get() { return values.get(this) ?? initial(this); },
            set(value) {
                if (type(value) !== this[name])
                    playbackOf(this).fire(event);
                values.set(this, type(value));
            },
        };
    };
    addMembers(HTMLMediaElement, ['networkState', 'readyState', 'paused', 'ended', 'seeking', 'error', 'currentSrc', 'duration'], state);
    addMembers(HTMLMediaElement, ['autoplay', 'loop', 'controls'], flag);
    addMembers(HTMLMediaElement, ['src'], address);
    addMembers(HTMLMediaElement, ['volume'], setting(Number, () => 1, 'volumechange'));
    addMembers(HTMLMediaElement, ['muted'], setting(Boolean, element => element.defaultMuted, 'volumechange'));
    addMembers(HTMLMediaElement, ['defaultMuted'], () => flag('muted'));
    addMembers(HTMLMediaElement, ['playbackRate', 'defaultPlaybackRate'], setting(Number, () => 1, 'ratechange'));
    addMembers(HTMLVideoElement, ['videoWidth', 'videoHeight'], state);
    addMembers(HTMLVideoElement, ['playsInline'], flag);
    addMembers(HTMLVideoElement, ['poster'], address);
    addMembers(HTMLVideoElement, ['width', 'height'], attribute(text => parseInt(text) || 0));

    function addConstants(owner, first, names) {
        names.forEach((name, i) => { owner[name] = owner.prototype[name] = first + i; });
    }
    addConstants(HTMLMediaElement, 0, ['NETWORK_EMPTY', 'NETWORK_IDLE', 'NETWORK_LOADING', 'NETWORK_NO_SOURCE']);
    addConstants(HTMLMediaElement, 0, ['HAVE_NOTHING', 'HAVE_METADATA', 'HAVE_CURRENT_DATA', 'HAVE_FUTURE_DATA', 'HAVE_ENOUGH_DATA']);
    addConstants(MediaError, 1, ['MEDIA_ERR_ABORTED', 'MEDIA_ERR_NETWORK', 'MEDIA_ERR_DECODE', 'MEDIA_ERR_SRC_NOT_SUPPORTED']);

    function Audio(src) {
        const element = document.createElement('audio');
        adopt(element);
        if (src !== undefined)
            element.src = src;
        return element;
    }
    Audio.prototype = HTMLAudioElement.prototype;
    for (const made of [HTMLMediaElement, HTMLVideoElement, HTMLAudioElement, Audio, MediaError, TimeRanges])
        host.define(made.name, made);
    for (const name of ['MediaSource', 'SourceBuffer', 'MediaKeys', 'WebKitMediaKeys'])
        delete window[name];

    const localName = Object.getOwnPropertyDescriptor(Element.prototype, 'localName').get;

    /// Answers whether it is a media element.
    function adopt(element) {
        if (playbacks.has(element))
            return true;
        let own;
        try {
            own = interfaces.get(localName.call(element));
        } catch { // No element at all.
        }
        if (!own)
            return false;
        Object.setPrototypeOf(element, own.prototype);
        playbacks.set(element, new host.Playback(element));
        observer.observe(element, { childList: true, attributeFilter: ['src', 'poster', 'width', 'height'] });
        host.listen(element, 'click', () => element.controls && toggle(element));
        if (element.hasAttribute('src') || element.querySelector('source'))
            element.load();
        return true;
    }

    function playbackOf(element) {
        if (!adopt(element))
            throw new TypeError('Illegal invocation');
        return playbacks.get(element);
    }

    /// With the attributes that the running script has just set.
    function upToDate(element) {
        notice(observer.takeRecords());
        return playbackOf(element);
    }

    function notice(changes) {
        for (const { target, attributeName } of changes) {
            const playback = playbackOf(target);
            if (!attributeName)
                playback.noticeSources();
            else if (attributeName === 'src' && target.hasAttribute('src'))
                playback.load();
            playback.dress();
        }
    }
    const observer = new MutationObserver(changes => notice(changes));

    host.intercept(HTMLUnknownElement, {
        // It isn't told for which element; no other kind shares these names.
        has: (parent, name) => name in parent || name in HTMLVideoElement.prototype,
        get: (parent, name, element) => name in parent || !adopt(element) ? Reflect.get(parent, name, element) : element[name],
        set: (parent, name, value, element) =>
            name in parent || !adopt(element) ? Reflect.set(parent, name, value, element) : Reflect.set(element, name, value),
    });

    const collections = [...interfaces.keys()].map(name => document.getElementsByTagName(name));
    host.watchElements(roots => {
        for (const elements of [...collections, ...roots.map(root => root.querySelectorAll('video, audio'))]) {
            for (const element of elements)
                adopt(element) && element.isConnected && connected.add(element);
        }
        for (const element of connected) {
            if (!element.isConnected && connected.delete(element))
                playbackOf(element).yield();
        }
    });

    // All that is left of a browser's own controls: the remote's play key, or a click.
    const toggle = element => element.paused ? element.play().catch(() => {}) : element.pause();
    const isOffered = element =>
        element.controls || element.localName === 'video' && element.currentSrc && element.getClientRects().length;
    /// The film or long sound that was played last, or else one that the page shows.
    function steered() {
        const { latest } = host.decoders;
        const isMeant = latest && !latest.ended && (latest.isPlaying || !latest.isFilm || latest.element.getClientRects().length);
        return isMeant ? latest.element : [...connected].find(isOffered);
    }
    host.onUnusedKey(['MediaPlayPause'], () => {
        const element = steered();
        const wasPaused = element?.paused;
        return () => steered() !== element || element?.paused !== wasPaused;
    }, () => {
        const element = steered();
        element && toggle(element);
    });
})
