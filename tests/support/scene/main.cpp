// Stands in for `client` in tests and benchmarks, with the same view: a Qt Quick scene in a translucent
// window, which rescales at SIGHUP. It prints the keys that it gets.

#include <view/scaledview.h>

#include <QApplication>
#include <QJsonDocument>
#include <QNetworkDatagram>
#include <QQuickItem>
#include <QScreen>
#include <QSocketNotifier>
#include <QUdpSocket>

#include <sys/signalfd.h>
#include <unistd.h>

#include <csignal>

namespace {

// Asks over UDP and blocks for up to 10 seconds; without a reply, or without a mode in it, the
// answer is "2d".
QString current3dMode()
{
    QUdpSocket socket;
    socket.writeDatagram(R"({"action":"get_current_3d_mode"})", QHostAddress::LocalHost, 15900);
    if (!socket.waitForReadyRead(10000))
        return "2d";
    // constData() ends the text at the first zero byte, which the JSON parser would not accept
    // behind the object.
    return QJsonDocument::fromJson(socket.receiveDatagram().data().constData())["mode"].toString("2d");
}

class SceneWindow : public QWidget {
public:
    SceneWindow()
    {
        setAttribute(Qt::WA_TranslucentBackground);
        // rescale() needs the root object, so the scene is loaded before the first resize event
        // can come.
        m_view.setSource(QUrl::fromLocalFile(QCoreApplication::applicationDirPath() + "/scene.qml"));
        m_view.setFocus();
    }

    void rescale()
    {
        const QString mode = current3dMode();
        // The view covers one eye's share of the window: of 1920x1080, "lr" leaves 960x1080 and
        // "ou" 1920x540.
        m_view.resize(width() / (mode == "lr" ? 2 : 1), height() / (mode == "ou" ? 2 : 1));
        m_view.scaleTo(m_view.size());
        m_view.rootObject()->setProperty("mode", QString("%1p %2").arg(height()).arg(mode));
    }

protected:
    void resizeEvent(QResizeEvent *) override { rescale(); }

private:
    velmo::ScaledView m_view{this};
};

} // namespace

int main(int argc, char **argv)
{
    sigset_t handled;
    sigemptyset(&handled);
    sigaddset(&handled, SIGHUP);
    sigaddset(&handled, SIGINT);
    // signalfd() delivers only blocked signals. Blocking comes before QApplication because threads
    // inherit the mask; a thread without it could take the signal, whose default action ends the
    // process.
    sigprocmask(SIG_BLOCK, &handled, nullptr);

    qSetMessagePattern("%{message}");
    QApplication application(argc, argv);
    SceneWindow window;
    window.resize(application.primaryScreen()->size());
    window.showFullScreen();

    QSocketNotifier signalled(signalfd(-1, &handled, SFD_CLOEXEC), QSocketNotifier::Read);
    QObject::connect(&signalled, &QSocketNotifier::activated, [&](int descriptor) {
        signalfd_siginfo info;
        // SIGINT, and a read that fails, both end the program.
        if (read(descriptor, &info, sizeof info) == sizeof info && info.ssi_signo == SIGHUP)
            window.rescale();
        else
            application.quit();
    });
    return application.exec();
}
