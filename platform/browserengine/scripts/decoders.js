// Who has the box's one pair of decoders: the film or the long sound that was played last. Short sounds need none.
(function (host) {
    'use strict';
    let latest = null;
    /// The film that a long sound has cut off. To the page it plays on; in truth it does so after that sound.
    let interrupted = null;

    host.decoders = {
        get latest() { return latest; },

        take(playback) {
            const [before, film] = [latest, interrupted];
            if (playback === before)
                return;
            [latest, interrupted] = [playback, null];
            if (!playback.isFilm && before?.isFilm && before.isPlaying) {
                before.release();
                interrupted = before;
                return;
            }
            before?.yield();
            if (!playback.isFilm)
                interrupted = film;
            else if (film !== playback)
                film?.yield();
        },

        /// It has ended, was paused, or is closed.
        leave(playback) {
            if (playback === interrupted)
                interrupted = null;
            host.later(() => {
                const film = interrupted;
                if (film && !latest.isPlaying) {
                    this.take(film);
                    film.resume();
                }
            });
        },
    };
})
