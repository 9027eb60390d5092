// The queue of songs, and the one that plays.

const player = new class extends EventTarget {
    queue = []
    index = 0
    isPlaying = false
    position = 0
    /// What was on its way from the plug-in when something was changed here is out of date.
    #changedAt = 0

    get song() { return this.queue[this.index] }
    get nextSong() { return this.queue[this.index + 1] }

    start(queue, index) {
        this.queue = queue
        this.#load(index, true)
    }

    stop() {
        if (this.song)
            session.playerPlay(false)
        this.queue = []
        this.#change(false, 0)
    }

    toggle() {
        if (!this.song)
            return
        session.playerPlay(!this.isPlaying)
        this.#change(!this.isPlaying, this.position)
    }

    /// After the last song the queue waits at its first.
    next() { this.nextSong ? this.#load(this.index + 1, true) : this.#load(0, false) }
    previous() { this.position > 3 || this.index === 0 ? this.seek(0) : this.#load(this.index - 1, true) }

    seek(seconds) {
        const target = Math.max(0, Math.min(seconds, this.song.seconds - 1))
        // The pause drops the sound that is queued, so that the new place is heard at once.
        session.playerPlay(false)
        session.playerSeek(target * 1000)
        session.playerPlay(this.isPlaying)
        this.#change(this.isPlaying, target)
    }

    hear(position) {
        if (!this.isPlaying || performance.now() - this.#changedAt < 200)
            return
        this.position = position
        this.dispatchEvent(new Event("progress"))
    }

    skipUnplayable() {
        tell(texts.unplayable)
        this.nextSong ? this.next() : this.stop()
    }

    #load(index, play) {
        this.index = index
        if (session.playerLoad(this.song.track) !== Spotify.SP_ERROR.SP_ERROR_OK)
            return this.skipUnplayable()
        session.playerPlay(play)
        this.#change(play, 0)
    }

    #change(isPlaying, position) {
        Object.assign(this, { isPlaying, position })
        const changedAt = this.#changedAt = performance.now()
        session.removeEventListener("EndOfTrack")
        session.addEventListener("EndOfTrack", () => changedAt === this.#changedAt && this.next())
        this.dispatchEvent(new Event("change"))
    }
}
