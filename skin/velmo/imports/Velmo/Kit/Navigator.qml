pragma Singleton
import QtQuick 2.15

/// The stack of pages. The topmost has the focus; a page is created when it is opened and
/// destroyed when it is closed.
QtObject {
    property Stage stage
    property var pages: []
    readonly property Item current: pages[pages.length - 1] || null
    /// The topmost page that fills the screen; only overlays lie above it.
    readonly property Item scene: pages.filter(page => !page.overlay).pop() || null

    /// Phones can reach the box, and type.
    property bool phonesReachUs

    /// False until the first page stands, which doesn't wait for a fade.
    property bool started

    signal toast(string text, string icon)
    /// How far to the right the toast that is shown leaves room.
    property real toastStart: Theme.width

    /// Opens a page of windows/, named like "media/MediaPage".
    function open(name, properties) {
        return push(name, "../../../windows/" + name + ".qml", properties)
    }

    function ask(properties) {
        // What a phone tries again fails again, and one OK is enough for the same message.
        if (!properties.buttons)
            close(pages.find(page => page.overlay && page.title === properties.title && page.text === properties.text))
        return push("Dialog", "Dialog.qml", properties)
    }

    function pick(properties) {
        return push("Picker", "Picker.qml", properties)
    }

    function enterText(properties) {
        return push("Keyboard", "Keyboard.qml", properties)
    }

    function find(name) {
        return pages.find(page => page.objectName === name) || null
    }

    function close(page) {
        if (!pages.includes(page))
            return
        arrange(pages.filter(other => other !== page))
        page.closed()
        page.visible = false
        page.destroy()
    }

    function closeAbove(page) {
        pages.slice(pages.indexOf(page) + 1).reverse().forEach(close)
    }

    /// Closes the overlays that lie on a page.
    function uncover(page) {
        const place = pages.indexOf(page) + 1
        while (pages[place] && pages[place].overlay)
            close(pages[place])
    }

    function push(name, file, properties) {
        const page = stage.create(file, Object.assign({ objectName: name }, properties))
        if (!page)
            return null
        arrange(pages.concat(page))
        started = true
        return page
    }

    function arrange(stack) {
        pages = stack
        const lowestShown = stack.indexOf(scene)
        stack.forEach((page, index) => page.visible = index >= lowestShown)
        if (current)
            current.forceActiveFocus()
    }
}
