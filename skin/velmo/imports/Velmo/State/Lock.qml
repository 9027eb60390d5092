import QtQuick 2.15
import Velmo.Kit 1.0

/// Whether what is on may be watched: not above the parental limits, and with one set, not before its rating could
/// be looked up either. The PIN admits a single programme.
QtObject {
    id: lock

    property OnAir onAir
    readonly property bool closed: {
        if (!Prefs.device.parentalTVGuidelines && !Prefs.device.parentalTVMPAA || program === admitted)
            return false
        const settings = VelmoRuntime.DeviceSettings
        return awaited
            || !settings.isRatingGranted(settings.cleanRating(VelmoRuntime.LiveTV.rating), settings.cleanRating(onAir.rating))
    }

    readonly property string program: onAir.channelId + " " + (onAir.now ? onAir.now.start : "")
    /// The programme for which the PIN was given.
    property string admitted

    /// The box has lost its clock, and nobody has told it the time yet.
    readonly property bool timeUnknown: VelmoRuntime.WallClock.lost
    /// The programme may still become known. A tuning adapter's channels have no guide.
    readonly property bool awaited: !onAir.now && !Adapter.inUse && (timeUnknown || VelmoRuntime.LiveTV.guideAwaited)
}
