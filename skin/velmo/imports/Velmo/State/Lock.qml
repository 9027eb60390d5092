import QtQuick 2.15
import Velmo.Kit 1.0

/// Whether what is on may be watched: not above the parental limits, and with one set, not before its rating could
/// be looked up either. The PIN admits a single programme.
QtObject {
    id: lock

    property OnAir onAir
    readonly property bool closed: hasLimits(Prefs.device) && !admits(onAir.now) && (awaited || !granted)

    /// Apart, since each look-up fills the log, and the guide of what is watched may be read every few seconds.
    readonly property bool granted: {
        const settings = VelmoRuntime.DeviceSettings
        return !hasLimits(Prefs.device)
            || settings.isRatingGranted(settings.cleanRating(VelmoRuntime.LiveTV.rating), settings.cleanRating(onAir.rating))
    }

    /// The programme for which the PIN was given, as the guide had it at that `time`; null without one.
    property var admitted: null

    /// The programme may still become known. A tuning adapter's channels have no guide.
    readonly property bool awaited: !onAir.now && !Adapter.inUse && VelmoRuntime.LiveTV.guideAwaited

    function hasLimits(device) {
        return !!(device.parentalTVGuidelines || device.parentalTVMPAA)
    }

    function admit() {
        admitted = Object.assign({ time: Guide.now }, onAir.stretch)
    }

    /// While a programme runs, its station may correct its title or its start. The next episode has the same title,
    /// but begins where this one ends, also when that is a little earlier than announced.
    function admits(program) {
        if (!admitted || !program)
            return !!admitted
        const wasOn = program.start <= admitted.time && admitted.time < program.end
        const delay = program.start - admitted.start
        return wasOn || (program.title === admitted.title && Math.abs(delay) < (admitted.end - admitted.start) / 2)
    }
}
