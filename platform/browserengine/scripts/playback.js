// The states and events of one media element, over the host's player.
(function (host) {
    'use strict';
    const { Event, DOMException, Promise } = window;
    const Backend = { ready: 4, changed: 5, error: 6, ended: 7, seeked: 10 };
    const Network = { empty: 0, idle: 1, loading: 2, noSource: 3 };
    const Ready = { nothing: 0, enough: 4 };
    const Failure = { network: 2, unsupported: 4 };

    /// Those that the host has a player for, by its number.
    const players = new Map();
    let lastNumber = 0;

    host.canPlayType = text => {
        const [type, ...parameters] = String(text).split(';');
        const codecs = /codecs\s*=\s*"?([^";]*)/i.exec(parameters.join(';'))?.[1].split(',').map(codec => codec.trim()) ?? [];
        const [can] = host.ask('media.canPlay', type.trim().toLowerCase(), ...codecs);
        return can ? (codecs.length ? 'probably' : 'maybe') : '';
    };

    /// The second that an address such as "film.mp4#t=1:30" names.
    const startOf = address =>
        (/#(?:.*&)?t=(?:npt:)?([\d:.]+)/.exec(address)?.[1].split(':').reduce((sum, part) => 60 * sum + Number(part), 0)) || 0;

    host.on('media.state', (number, ...report) => players.get(number)?.hear(...report));
    host.on('media.evicted', number => players.get(number)?.makeRoom());

    host.Playback = class Playback {
        networkState = Network.empty;
        readyState = Ready.nothing;
        paused = true;
        ended = false;
        seeking = false;
        error = null;
        currentSrc = '';
        duration = NaN;
        videoWidth = 0;
        videoHeight = 0;

        element;
        #picture;
        #source = null;
        #tried = new Set();
        /// Where the page wants to begin, until there is a film to seek in.
        #start = 0;
        #loads = 0;
        #promises = [];
        #mayAutoplay = true;
        #number = 0;
        #isReady = false;
        /// A short sound, which plays over all else.
        #isEffect = false;
        #clock = new host.Clock(() => this.seeking ? undefined : this.#isEffect ? this.#clock.time : this.#ask('position'),
            name => this.fire(name));

        constructor(element) {
            this.element = element;
            this.#picture = element.localName === 'video' ? new host.Picture(element) : null;
        }

        get isFilm() { return Boolean(this.#picture); }
        get isPlaying() { return !this.paused && players.has(this.#number); }

        /// It plays, or will by itself.
        get #isToPlay() {
            return !this.paused || (this.element.autoplay && this.#mayAutoplay);
        }

        get currentTime() {
            return this.#start || Math.min(this.#clock.time, this.duration || Infinity);
        }

        dress() {
            this.#picture?.dress();
        }

        fire(...names) {
            const load = this.#loads;
            for (const name of names)
                host.later(() => load === this.#loads && this.element.dispatchEvent(new Event(name)));
        }

        #ask(verb, ...values) {
            return host.ask('media.' + verb, this.#number, ...values)[0];
        }

        // Finding a source.

        load() {
            const { networkState } = this;
            const load = ++this.#loads;
            this.#close();
            if (networkState !== Network.empty) {
                this.#settle('AbortError', 'The element loads anew');
                this.paused = true;
                this.#clock.set(0);
                this.fire(...networkState === Network.noSource ? ['emptied'] : ['abort', 'emptied']);
            }
            this.#tried.clear();
            Object.assign(this, { networkState: Network.noSource, readyState: Ready.nothing, ended: false,
                seeking: false, error: null, currentSrc: '', duration: NaN, videoWidth: 0, videoHeight: 0 });
            this.#mayAutoplay = true;
            // The script that runs now may still add sources, or ask to play.
            Promise.resolve().then(() => load === this.#loads && this.#findSources());
        }

        #findSources() {
            if (!this.#nextSource()) {
                this.networkState = Network.empty;
                return;
            }
            this.fire('loadstart');
            this.#tryNextSource();
        }

        #nextSource() {
            const element = this.element;
            const sources = element.hasAttribute('src') ? [element] : [...element.querySelectorAll(':scope > source')];
            return sources.find(source => !this.#tried.has(source));
        }

        /// The page may add one even after the last has failed.
        noticeSources() {
            if (this.networkState === Network.empty) {
                this.load();
            } else if (this.error?.code === Failure.unsupported && this.#nextSource()) {
                this.error = null;
                this.#tryNextSource();
            }
        }

        #tryNextSource() {
            this.#source = this.#nextSource();
            if (!this.#source)
                return this.#fail(Failure.unsupported, 'The box can play none of the sources');
            this.#tried.add(this.#source);
            const type = this.#source.getAttribute('type');
            const address = this.#source.getAttribute('src');
            this.currentSrc = address ? host.resolve(address) : '';
            if (!this.currentSrc || (type && this.#source !== this.element && !host.canPlayType(type)))
                return this.#rejectSource();
            this.networkState = Network.idle;
            if (!this.paused || this.element.autoplay || this.element.preload !== 'none')
                this.#open();
        }

        #rejectSource() {
            const source = this.#source;
            this.#close();
            if (source !== this.element)
                host.later(() => source.dispatchEvent(new Event('error')));
            this.#tryNextSource();
        }

        #open() {
            if (this.isFilm && !this.paused)
                host.decoders.take(this);
            players.set(this.#number = ++lastNumber, this);
            this.networkState = Network.loading;
            if (!this.#ask('open', this.currentSrc, !this.isFilm, this.#isToPlay))
                this.#rejectSource();
        }

        #close() {
            if (players.delete(this.#number)) {
                this.#clock.stop();
                this.#picture?.hide();
                this.#ask('close');
                this.#isReady = false;
            }
            host.decoders.leave(this);
        }

        /// Gives the player back. The next play() goes on from the same place.
        release() {
            this.#close();
            if (this.networkState === Network.loading)
                this.networkState = Network.idle;
            this.#finishSeek();
            if (!this.paused)
                this.fire('waiting');
        }

        yield() {
            this.pause();
            this.release();
        }

        resume() {
            this.#close();
            this.#open();
        }

        /// The host has taken the player away, perhaps just before it was to play.
        makeRoom() {
            if (this.paused || this.#clock.isRunning)
                this.yield();
            else
                this.resume();
        }

        #fail(code, message) {
            this.#close();
            this.error = host.makeMediaError(code, message);
            this.networkState = code === Failure.unsupported ? Network.noSource : Network.idle;
            this.fire('error');
            this.#settle('NotSupportedError', message);
        }

        // What the backend reports.

        hear(state, duration, width, height, isEffect) {
            if (state === Backend.error)
                return this.readyState ? this.#fail(Failure.network, 'The media broke off') : this.#rejectSource();
            if (width && height) {
                if (width !== this.videoWidth || height !== this.videoHeight) {
                    [this.videoWidth, this.videoHeight] = [width, height];
                    this.#picture?.setSize(width, height);
                    this.fire('resize');
                }
                this.#picture?.show(place => this.#ask('place', ...place));
            }
            if (state === Backend.ready)
                this.#becomeReady(duration, isEffect);
            else if (state === Backend.seeked)
                this.#finishSeek();
            else if (state === Backend.ended && !this.seeking)
                this.#reachEnd();
            else if (state === Backend.ended && !this.paused)
                this.#ask('play'); // It had stopped before the seek.
        }

        #becomeReady(duration, isEffect) {
            this.#isReady = true;
            this.#isEffect = isEffect;
            this.networkState = Network.idle;
            if (this.readyState) {
                this.#ask('seek', this.currentTime);
            } else {
                this.readyState = Ready.enough;
                this.duration = duration || Infinity;
                this.fire('durationchange', 'loadedmetadata', 'loadeddata', 'canplay', 'canplaythrough');
                const start = this.#start || startOf(this.currentSrc);
                this.#start = 0;
                if (start)
                    this.seek(start);
            }
            this.#runSoon();
        }

        /// After the page's scripts and handlers of now, which may yet seek or pause.
        #runSoon() {
            const number = this.#number;
            host.later(() => {
                const { latest } = host.decoders;
                if (!this.#isReady || number !== this.#number)
                    return;
                if (!this.paused)
                    this.#run();
                else if (this.#isToPlay && (this.#isEffect || !latest?.isFilm || !latest.isPlaying))
                    this.play().catch(() => {});
            });
        }

        #reachEnd() {
            this.#clock.stop();
            if (this.element.loop) {
                this.seek(0);
                return this.paused || this.#run();
            }
            if (Number.isFinite(this.duration))
                this.#clock.set(this.duration);
            this.ended = true;
            this.pause();
            this.fire('ended');
        }

        // What the page asks for.

        play() {
            if (this.error)
                return Promise.reject(new DOMException(this.error.message, 'NotSupportedError'));
            if (this.networkState === Network.empty)
                this.load();
            if (this.ended)
                this.seek(0);
            const promise = new Promise((resolve, reject) => this.#promises.push({ resolve, reject }));
            this.#mayAutoplay = false;
            if (this.paused) {
                this.paused = false;
                this.fire(...this.#isReady ? ['play'] : ['play', 'waiting']);
            }
            if (this.#isEffect && this.#isReady)
                this.#runSoon(); // Games play and pause all their sounds at the first key.
            else if (this.#isReady)
                this.#run();
            else if (this.networkState === Network.idle)
                this.#open();
            return promise;
        }

        #run() {
            if (!this.#isEffect)
                host.decoders.take(this);
            if (!this.#clock.isRunning) {
                const plays = this.#ask('play');
                if (plays === undefined)
                    return this.makeRoom();
                if (!plays)
                    return this.#fail(Failure.network, 'The media does not start');
                this.#clock.start();
                this.fire('playing');
            }
            this.#settle();
        }

        pause() {
            this.#mayAutoplay = false;
            if (this.paused)
                return;
            this.paused = true;
            this.#clock.stop();
            if (this.#isReady)
                this.#ask('pause');
            this.fire('timeupdate', 'pause');
            this.#settle('AbortError', 'The element was paused');
            host.decoders.leave(this);
        }

        seek(seconds) {
            if (!this.readyState) {
                this.#start = Math.max(seconds, 0);
                return;
            }
            this.#clock.set(Math.max(seconds, 0));
            this.ended = false;
            this.seeking = true;
            this.fire('seeking');
            if (!this.#ask('seek', this.currentTime))
                host.later(() => this.#finishSeek());
        }

        #finishSeek() {
            if (this.seeking)
                this.fire('timeupdate', 'seeked');
            this.seeking = false;
        }

        /// Keeps the promises of play(), or breaks them with that error.
        #settle(errorName, message) {
            const promises = this.#promises.splice(0);
            host.later(() => promises.forEach(({ resolve, reject }) =>
                errorName ? reject(new DOMException(message, errorName)) : resolve()));
        }
    };
})
