#pragma once

#include "browserchannel.h"

#include <QProcess>
#include <QQuickItem>
#include <QTimer>

namespace velmo {

class BrowserProcess;

/// Shows web pages: it starts `velmo-browser`, steers it and ends it. The browser draws on the plane below
/// the interface; the item itself draws nothing. Created by QML, and never waits for the browser.
class OperaWebView : public QQuickItem {
    Q_OBJECT
    Q_PROPERTY(QUrl url READ url WRITE setUrl)
    Q_PROPERTY(QString appId READ appId WRITE setAppId)
    Q_PROPERTY(int pauseKey READ pauseKey WRITE setPauseKey)
    Q_PROPERTY(QVariantMap options READ options WRITE setOptions)

    /// The remote's next Back ends the browser, which the viewer has to know first.
    Q_PROPERTY(bool backLeaves MEMBER m_backLeaves NOTIFY backLeavesChanged)

public:
    explicit OperaWebView(QQuickItem *parent = nullptr);
    /// Ends the browser, as quit() does.
    ~OperaWebView() override;

    QUrl url() const { return m_url; }
    /// Starts the browser on this page, or sends the running one there.
    void setUrl(const QUrl &url);
    /// The web app whose pages these are, so that they find only what it has stored; empty for all others.
    /// Takes effect when the browser starts.
    QString appId() const { return m_appId; }
    void setAppId(const QString &appId);
    /// What the page gets for the Play key, as a Linux key code or, from 112 up, the engine's. 0 is nothing.
    int pauseKey() const { return m_pauseKey; }
    void setPauseKey(int key) { m_pauseKey = key; }
    /// What the web app asks for; docs/apps.md lists them. "back_key" is a number like pauseKey, and the
    /// others take effect when the browser starts.
    QVariantMap options() const { return m_options; }
    void setOptions(const QVariantMap &options) { m_options = options; }

    Q_INVOKABLE bool isRunning() const;

signals:
    /// The browser did not start, crashed, or could not load its first page.
    void error();
    /// The first page is loaded.
    void started();
    /// The browser has ended, or has missed a command after started(); isRunning() tells which.
    void stopped();
    /// These two are never emitted.
    void videoStarted();
    void videoStopped();
    void backLeavesChanged();

public slots:
    /// Passes on the arrows, Return, Escape and Play.
    void keyEvent(bool pressed, int key, int modifier);
    /// Returns at once; stopped() follows. A browser that takes more than 30 seconds is killed.
    void quit() { kill(); }

private slots:
    void errorSlot(QProcess::ProcessError processError);
    void finishedSlot(int exitCode, QProcess::ExitStatus exitStatus);
    void startedSlot();
    void getVideoStatus();

private:
    void useProfile(const QString &profile);
    void launch();
    void kill();
    void onLoadComplete(bool success);
    bool sendCmdToBrowser(const QString &cmd, const QVariantMap &args = {});

    const QString m_browserFolder;
    BrowserProcess *const m_process;
    BrowserChannel m_channel;
    QTimer m_videoStatusTimer;
    QUrl m_url;
    QString m_appId;
    QString m_profile;
    int m_pauseKey = 0;
    QVariantMap m_options;
    bool m_pageLoaded = false;
    bool m_backLeaves = false;
};

} // namespace velmo
