import QtQuick 2.15

/// Holds the Navigator's pages. It creates them in its own context, so that their bindings end with it and
/// don't see the pages half destroyed.
Item {
    id: stage

    function create(file, properties) {
        const component = Qt.createComponent(file)
        if (component.status === Component.Ready)
            return component.createObject(stage, properties)
        console.error(component.errorString())
        return null
    }
}
