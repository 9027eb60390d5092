// The film, under controls of our own. The television plays it behind the page, and lets it shine through
// where the <video> element lies.

const film = {
    section: $("#film"),
    video: $("video"),
    buttons: Array.from($("#buttons").children),
    columns: 4,

    get isLarge() { return this.section.classList.contains("large") },

    togglePause() {
        if (this.video.error)
            this.video.load()
        if (this.video.paused)
            this.video.play().catch(() => {}) // An error shows on the button.
        else
            this.video.pause()
    },

    skip(seconds) {
        if (this.video.duration)
            this.video.currentTime = Math.max(0, Math.min(this.video.currentTime + seconds, this.video.duration - 1))
    },

    showPoster(shown) {
        $("#poster").hidden = !shown
        this.video.hidden = shown
    },

    toggleSize() {
        this.section.classList.toggle("large")
        this.update()
    },

    /// Over the large film, the controls step back while it plays and no key is pressed.
    wake() {
        clearTimeout(this.restTimer)
        this.section.classList.remove("resting")
        this.restTimer = setTimeout(() => this.section.classList.toggle("resting", !this.video.paused), 4000)
    },

    update() {
        const clock = time => Math.floor(time / 60) + ":" + String(Math.floor(time % 60)).padStart(2, "0")
        const { currentTime, duration, paused, error } = this.video
        $("#played").textContent = clock(currentTime)
        $("#length").textContent = duration ? clock(duration) : ""
        $("progress").value = duration ? currentTime / duration : 0
        $("#play").textContent = error ? texts.retry : paused ? texts.play : texts.pause
        $("#enlarge").textContent = this.isLarge ? texts.shrink : texts.enlarge
    },
}

$("#play").onclick = () => film.togglePause()
$("#rewind").onclick = () => film.skip(-10)
$("#forward").onclick = () => film.skip(10)
$("#enlarge").onclick = () => film.toggleSize()

for (const event of ["play", "pause", "timeupdate", "durationchange", "error"])
    film.video.addEventListener(event, () => film.update())
film.video.addEventListener("playing", () => film.showPoster(false))
film.video.addEventListener("ended", () => {
    film.showPoster(true)
    film.wake()
    film.update()
})
film.update()
