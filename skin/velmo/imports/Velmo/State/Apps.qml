pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The apps on offer, and what becomes of a launch, whoever asked for it: the install's page, the app's
/// own, or a sentence on what went wrong.
QtObject {
    readonly property QtObject manager: VelmoRuntime.AppMgr
    readonly property AppLibrary library: AppLibrary { onCatalogueChanged: if (commandLine.running && !loading) commandLine.play() }

    /// Starts an app that is ready, and shows the details of any other.
    function open(appId) {
        const app = library.describe(appId)
        if (app.installed && !app.outdated)
            manager.runApp(appId)
        else
            showDetails(appId)
    }

    function showDetails(appId) {
        if (!detailsOf(appId))
            Navigator.open("apps/AppDetailsPage", { appId: appId })
    }

    function detailsOf(appId) {
        return Navigator.pages.find(page => page.objectName === "apps/AppDetailsPage" && page.appId === appId) || null
    }

    function showSettings(app) {
        if (manager.prepareQmlApp(app.appId))
            Navigator.open("apps/AppPage", { app: app }).start("SettingsPage", {})
    }

    function askToRemove(app) {
        const remove = withData => {
            if (!manager.uninstallApp(app.appId))
                return
            if (withData)
                manager.eraseAppData(app.appId)
            Navigator.close(detailsOf(app.appId))
            Navigator.toast(qsTr("“%1” was removed").arg(app.name), "check")
        }
        const buttons = [{ text: qsTr("Cancel") }, { text: qsTr("Remove"), action: () => remove(true) }]
        const hasData = library.describe(app.appId).hasData
        if (hasData)
            buttons.push({ text: qsTr("Remove app only"), action: () => remove(false) })
        Navigator.ask({
            icon: "trash",
            title: qsTr("Remove “%1”?").arg(app.name),
            text: app.local ? qsTr("A developer put this app here. The catalog can’t bring it back.")
                : hasData ? qsTr("Its settings and all it has saved go with it, unless you keep them for a later install.")
                          : qsTr("You can install it again from the catalog."),
            buttons: buttons,
        })
    }

    function sizeText(bytes) {
        const units = [qsTr("%1 KB"), qsTr("%1 MB"), qsTr("%1 GB")]
        const power = bytes < 999500 ? 1 : bytes < 999500000 ? 2 : 3
        const amount = bytes / Math.pow(1000, power)
        return units[power - 1].replace(" ", "\u00A0").arg((power === 1 ? Math.ceil(amount) : amount)
                                    .toLocaleString(Prefs.locale, "f", power > 1 && amount < 100 ? 1 : 0))
    }

    /// An app of the catalogue can't start before that has arrived.
    function playCommandLine() {
        const app = /^app:\/\/([^\/?]+)/.exec(Qt.application.arguments[Qt.application.arguments.length - 1])
        if (app && !library.describe(app[1]).local)
            commandLine.start()
        else
            commandLine.play()
    }

    function show(pageName, properties, stopMedia) {
        Navigator.close(Navigator.find("apps/AppPage"))
        Navigator.close(detailsOf(manager.currRunningAppId()))
        if (stopMedia)
            Playback.stop()
        const page = Navigator.open(pageName, properties)
        if (page)
            page.closed.connect(manager.appClosed)
        return page
    }

    function explain(failure) {
        switch (failure) {
        case AppManager.NotInCatalogue: return qsTr("It is no longer offered, or the catalog can’t be reached right now.")
        case AppManager.NoSettings: return qsTr("Its settings can’t be stored. Remove an app to make room, and try again.")
        case AppManager.UnknownType: return qsTr("It is a kind of app that this version of Velmo can’t run.")
        case AppManager.NoRoom: return qsTr("There isn’t enough free space for it.")
        case AppManager.DownloadFailed: return qsTr("The download didn’t finish. Check your network and try again.")
        case AppManager.Untrusted: return qsTr("It isn’t what its maker signed, so it may have been tampered with. Nothing was installed.")
        case AppManager.BadPackage: return qsTr("Its package is damaged, or there is no room to unpack it. Nothing was installed.")
        default: return qsTr("Something went wrong. Try again, and restart Velmo if that doesn’t help.")
        }
    }

    function complain(appId, failure) {
        const launching = [AppManager.NotInCatalogue, AppManager.NoSettings, AppManager.UnknownType].includes(failure)
        const app = library.describe(appId)
        const title = (launching ? qsTr("Can’t open “%1”")
                     : failure === AppManager.RemovalFailed ? qsTr("Can’t remove “%1”")
                     : app.installed ? qsTr("Can’t update “%1”")
                                     : qsTr("Can’t install “%1”")).arg(app.name)
        if (launching)
            manager.appClosed()
        // An install that the viewer has left must not get in the way of what they do now.
        if (launching || failure === AppManager.RemovalFailed || detailsOf(appId))
            Navigator.ask({ objectName: "AppError", icon: "warning", title: title, text: explain(failure) })
        else
            Navigator.toast(title, "warning")
    }

    readonly property Timer commandLine: Timer {
        function play() {
            stop()
            VelmoRuntime.Application.autoPlayFromCommandLine()
        }

        interval: 15000
        onTriggered: play()
    }

    /// Once a closed app has had its last word.
    readonly property Timer saving: Timer {
        interval: Theme.pageTime
        onTriggered: manager.saveAppSetting()
    }

    readonly property Connections changes: Connections {
        target: manager

        function onRunHtmlApp(url, splashUrl, stopMedia, pauseKey, options) {
            const browser = "OperaBrowserPage"
            const appId = manager.currRunningAppId()
            const properties = { url: url, splash: splashUrl, options: options,
                                 appId: appId, name: library.describe(appId).name }
            if (pauseKey)
                properties.pauseKey = pauseKey
            Navigator.close(Navigator.find(browser))
            show(browser, properties, stopMedia)
        }

        function onRunQmlApp(qmlPath, appArgs, splashUrl, stopMedia) {
            if (qmlPath.startsWith("/"))
                show("apps/AppPage", { app: library.describe(manager.currRunningAppId()) }, stopMedia).start("MainPage", appArgs)
            else
                show(qmlPath.replace(/\.qml$/, ""), {}, stopMedia)
        }

        function onAppInstallStarted() { showDetails(manager.currRunningAppId()) }
        function onAppFailed(appId, failure) { if (failure !== AppManager.Cancelled) complain(appId, failure) }

        function onAppInstalled(appId) {
            if (detailsOf(appId) === Navigator.current)
                return
            manager.cancelLaunch(appId)
            Navigator.toast(qsTr("“%1” is ready").arg(library.describe(appId).name), "check")
        }

        function onAppRemovedForRoom(appId) {
            Navigator.toast(qsTr("“%1” was removed to make room").arg(library.describe(appId).name), "trash")
        }
    }

    readonly property Connections languageChanges: Connections {
        target: VelmoRuntime.LocalSettings

        function onLanguageChanged() { if (library.hasCatalogue) library.refresh() }
    }
}
