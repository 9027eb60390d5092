import "../media"

/// The built-in app "File Browser".
MediaPage {
    /// AppManager's texts for it, which are translated with the skin's.
    readonly property var texts: [
        QT_TRANSLATE_NOOP("velmo::AppManager", "File Browser"),
        QT_TRANSLATE_NOOP("velmo::AppManager", "Connect to your media via USB or network storage drive")]
}
