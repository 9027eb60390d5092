// The states and events of one media element, over the host's player.
(function (host) {
    'use strict';
    const { Event, DOMException, Promise } = window;
    const Backend = { ready: 4, changed: 5, error: 6, ended: 7, seeked: 10 };
    const Network = { empty: 0, idle: 1, loading: 2, noSource: 3 };
    const Ready = { nothing: 0, enough: 4 };
    const Failure = { network: 2, unsupported: 4 };

    /// The one element of this document that has a player.
    let holder = null;
    /// The film that a sound has cut off or kept from starting, and that plays after it.
    let interrupted = null;
    let lastPaused = null;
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

    host.on('media.state', (number, ...report) => holder?.number === number && holder.hear(...report));
    host.on('media.evicted', number => holder?.number === number && holder.yield());

    host.Playback = class Playback {
        /// How often elements have been played or paused, but for sounds that cut into a film.
        static turns = 0;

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
        /// The host's name for the player.
        number = 0;

        #element;
        #picture;
        #source = null;
        #tried = new Set();
        /// Where the page wants to begin, until there is a film to seek in.
        #start = 0;
        #loads = 0;
        #promises = [];
        #mayAutoplay = true;
        /// The player is ready; and has played, before which it can neither seek nor show a picture.
        #isReady = false;
        #hasStarted = false;
        #clock = new host.Clock(() => this.seeking ? undefined : this.#ask('position'), name => this.fire(name));

        constructor(element) {
            this.#element = element;
            this.#picture = element.localName === 'video' ? new host.Picture(element) : null;
        }

        /// The element that plays, or else the one that was last paused, while it can be seen or is all sound.
        static get current() {
            const playing = interrupted?.readyState ? interrupted : holder;
            if (playing?.paused === false)
                return playing.#element;
            const element = lastPaused?.#element;
            return lastPaused?.#picture && !element.getClientRects().length ? undefined : element;
        }

        /// It plays, or will by itself.
        get #isToPlay() {
            return !this.paused || (this.#element.autoplay && this.#mayAutoplay);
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
                host.later(() => load === this.#loads && this.#element.dispatchEvent(new Event(name)));
        }

        #ask(verb, ...values) {
            return host.ask('media.' + verb, this.number, ...values)[0];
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
            const element = this.#element;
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
            if (!this.currentSrc || (type && this.#source !== this.#element && !host.canPlayType(type)))
                return this.#rejectSource();
            this.networkState = Network.idle;
            if (!this.paused || this.#element.autoplay || this.#element.preload !== 'none')
                this.#open();
        }

        #rejectSource() {
            const source = this.#source;
            this.#close();
            if (source !== this.#element)
                host.later(() => source.dispatchEvent(new Event('error')));
            this.#tryNextSource();
        }

        /// The box has one pair of decoders: an element that is to play takes them from any other. A film gets
        /// them back from a sound, which may be no more than a key's click.
        #open() {
            const insists = !this.paused || (this.#isToPlay && (holder?.paused ?? true));
            if (insists && !this.#picture && holder?.#picture && (holder.currentTime || holder.#isToPlay))
                holder.#wait();
            else if (insists)
                holder?.yield();
            if (insists && this.#picture) {
                if (interrupted !== this)
                    interrupted?.pause();
                interrupted = null;
            }
            this.number = ++lastNumber;
            const answer = this.#ask('open', this.currentSrc, !this.#picture, insists);
            if (answer === 'opened') {
                holder = this;
                this.networkState = Network.loading;
            } else if (answer === 'busy') {
                if (this.#isToPlay && this.#picture && holder && !holder.#picture)
                    interrupted ??= this;
                this.fire('suspend');
            } else {
                this.#rejectSource();
            }
        }

        #close() {
            if (interrupted === this)
                interrupted = null;
            Playback.#goOn();
            if (holder !== this)
                return;
            this.#clock.stop();
            this.#picture?.hide();
            this.#ask('close');
            holder = null;
            this.#isReady = this.#hasStarted = false;
        }

        /// Gives the decoders back, and goes on from the same place at the next play().
        yield() {
            this.#release();
            this.pause();
        }

        /// Until a sound is over. To the page the film plays on, so that a key can both click and pause it.
        #wait() {
            this.#release();
            interrupted = this;
            if (!this.paused)
                this.fire('waiting');
        }

        static #goOn() {
            host.later(() => {
                const film = interrupted;
                if (film && (holder?.paused ?? true)) {
                    interrupted = null;
                    holder?.yield();
                    film.#open();
                }
            });
        }

        #release() {
            this.#close();
            if (this.networkState === Network.loading)
                this.networkState = Network.idle;
            this.#finishSeek();
        }

        #fail(code, message) {
            this.#close();
            this.error = host.makeMediaError(code, message);
            this.networkState = code === Failure.unsupported ? Network.noSource : Network.idle;
            this.fire('error');
            this.#settle('NotSupportedError', message);
        }

        // What the backend reports.

        hear(state, duration, width, height) {
            if (state === Backend.error)
                return this.readyState ? this.#fail(Failure.network, 'The media broke off') : this.#rejectSource();
            if (width && height && (width !== this.videoWidth || height !== this.videoHeight)) {
                [this.videoWidth, this.videoHeight] = [width, height];
                this.#picture?.setSize(width, height);
                this.fire('resize');
            }
            if (state === Backend.ready)
                this.#becomeReady(duration);
            else if (state === Backend.seeked)
                this.#finishSeek();
            else if (state === Backend.ended && !this.seeking)
                this.#reachEnd();
            else if (state === Backend.ended && !this.paused)
                this.#ask('play'); // It had stopped before the seek.
            if (this.#hasStarted && this.videoWidth)
                this.#picture?.show(place => this.#ask('place', ...place));
        }

        #becomeReady(duration) {
            const isBack = this.readyState !== Ready.nothing;
            this.#isReady = true;
            this.networkState = Network.idle;
            if (!isBack) {
                this.readyState = Ready.enough;
                this.duration = duration || Infinity;
                this.fire('durationchange', 'loadedmetadata', 'loadeddata', 'canplay', 'canplaythrough');
                const start = this.#start || startOf(this.currentSrc);
                this.#start = 0;
                if (start)
                    this.seek(start);
            }
            // After those events, whose handlers may seek first.
            const number = this.number;
            host.later(() => {
                if (holder !== this || number !== this.number)
                    return;
                if (!this.paused)
                    this.#run();
                else if (isBack)
                    this.#showStill();
                else if (this.#isToPlay)
                    this.play().catch(() => {});
            });
        }

        #reachEnd() {
            this.#clock.stop();
            if (this.#element.loop) {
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
                this.#takeTurn();
                this.paused = false;
                this.fire(...this.#isReady ? ['play'] : ['play', 'waiting']);
            }
            if (this.#isReady)
                this.#run();
            else if (holder !== this && this.networkState === Network.idle)
                this.#open();
            return promise;
        }

        #run() {
            if (!this.#clock.isRunning) {
                if (!this.#ask('play'))
                    return this.#fail(Failure.network, 'The media does not start');
                if (!this.#hasStarted && this.currentTime > 0)
                    this.#ask('seek', this.currentTime);
                this.#hasStarted = true;
                this.#clock.start();
                this.fire('playing');
            }
            this.#settle();
        }

        /// False for a sound that cuts into a film, which is what the remote still steers.
        #takeTurn() {
            const cutsIn = !this.#picture && Playback.current?.localName === 'video';
            Playback.turns += !cutsIn;
            return !cutsIn;
        }

        /// The picture where a film was paused before it lost the decoders.
        #showStill() {
            this.#hasStarted = this.#ask('play') && this.#ask('pause') && this.#ask('seek', this.currentTime);
        }

        pause() {
            this.#mayAutoplay = false;
            if (this.paused)
                return;
            if (this.#takeTurn() && !this.ended)
                lastPaused = this;
            this.paused = true;
            this.#clock.stop();
            if (this.#isReady)
                this.#ask('pause');
            this.fire('timeupdate', 'pause');
            this.#settle('AbortError', 'The element was paused');
            Playback.#goOn();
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
            if (!this.#hasStarted || !this.#ask('seek', this.currentTime))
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
