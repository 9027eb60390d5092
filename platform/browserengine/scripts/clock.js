// A media element's time. The video backend counts whole seconds; this runs on between them.
(function (host) {
    'use strict';
    const now = performance.now.bind(performance);
    const tickMs = 250;
    const stallMs = 2500;

    host.Clock = class {
        #readSecond;
        #fire;
        #time = 0;
        /// When #time was right; null while the clock stands.
        #since = null;
        #starts = 0;
        #second = 0;
        #secondSince = 0;
        #isStalled = false;

        /// `readSecond` may answer undefined; `fire` takes the name of an event.
        constructor(readSecond, fire) {
            this.#readSecond = readSecond;
            this.#fire = fire;
        }

        get isRunning() {
            return this.#since !== null;
        }

        get time() {
            const passedMs = this.isRunning && !this.#isStalled ? Math.min(now() - this.#since, tickMs) : 0;
            return this.#time + passedMs / 1000;
        }

        set(seconds) {
            this.#time = seconds;
            this.#second = Math.floor(seconds);
            this.#secondSince = now();
            this.#since &&= now();
        }

        start() {
            const start = ++this.#starts;
            this.#since = this.#secondSince = now();
            this.#isStalled = false;
            host.repeat(tickMs, () => start === this.#starts && (this.#tick(), true));
        }

        stop() {
            ++this.#starts;
            this.#time = this.time;
            this.#since = null;
        }

        #tick() {
            const second = this.#readSecond();
            if (second === undefined)
                return;
            this.#time = Math.min(Math.max(this.time, second), second + 1);
            this.#since = now();
            if (second !== this.#second)
                [this.#second, this.#secondSince] = [second, now()];

            const isStalled = now() - this.#secondSince > stallMs;
            if (isStalled !== this.#isStalled)
                this.#fire(isStalled ? 'waiting' : 'playing');
            this.#isStalled = isStalled;
            if (!isStalled)
                this.#fire('timeupdate');
        }
    };
})
