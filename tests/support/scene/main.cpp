// Stands in for `client` in tests and benchmarks, and is built like it: a Qt Quick scene in a translucent
// window, which rescales at SIGHUP. It prints the keys that it gets.

#include <QApplication>
#include <QJsonDocument>
#include <QNetworkDatagram>
#include <QQuickItem>
#include <QQuickWidget>
#include <QScreen>
#include <QSocketNotifier>
#include <QUdpSocket>

#include <sys/signalfd.h>
#include <unistd.h>

#include <csignal>

namespace {

QString current3dMode()
{
    QUdpSocket socket;
    socket.writeDatagram(R"({"action":"get_current_3d_mode"})", QHostAddress::LocalHost, 15900);
    if (!socket.waitForReadyRead(10000))
        return "2d";
    return QJsonDocument::fromJson(socket.receiveDatagram().data().constData())["mode"].toString("2d");
}

class Scale : public QQuickTransform {
public:
    explicit Scale(QQuickItem *item) : QQuickTransform(item) { appendToItem(item); }

    void fitTo(const QSize &size)
    {
        m_size = size;
        update();
    }

    void applyTo(QMatrix4x4 *matrix) const override
    {
        matrix->scale(m_size.width() / 1920.f, m_size.height() / 1080.f);
    }

private:
    QSize m_size;
};

class View : public QQuickWidget {
public:
    using QQuickWidget::QQuickWidget;

protected:
    /// Tab is a key like any other; QQuickWidget would deliver it twice.
    bool focusNextPrevChild(bool) override { return false; }
};

class SceneWindow : public QWidget {
public:
    SceneWindow()
    {
        setAttribute(Qt::WA_TranslucentBackground);
        m_view.setClearColor(Qt::transparent);
        m_view.setAttribute(Qt::WA_TranslucentBackground);
        m_view.setSource(QUrl::fromLocalFile(QCoreApplication::applicationDirPath() + "/scene.qml"));
        m_view.setFocus();
    }

    void rescale()
    {
        const QString mode = current3dMode();
        m_view.resize(width() / (mode == "lr" ? 2 : 1), height() / (mode == "ou" ? 2 : 1));
        m_scale->fitTo(m_view.size());
        m_view.rootObject()->setProperty("mode", QString("%1p %2").arg(height()).arg(mode));
    }

protected:
    void resizeEvent(QResizeEvent *) override { rescale(); }

private:
    View m_view{this};
    Scale *m_scale = new Scale(m_view.quickWindow()->contentItem());
};

} // namespace

int main(int argc, char **argv)
{
    sigset_t handled;
    sigemptyset(&handled);
    sigaddset(&handled, SIGHUP);
    sigaddset(&handled, SIGINT);
    sigprocmask(SIG_BLOCK, &handled, nullptr);

    qSetMessagePattern("%{message}");
    QApplication application(argc, argv);
    SceneWindow window;
    window.resize(application.primaryScreen()->size());
    window.showFullScreen();

    QSocketNotifier signalled(signalfd(-1, &handled, SFD_CLOEXEC), QSocketNotifier::Read);
    QObject::connect(&signalled, &QSocketNotifier::activated, [&](int descriptor) {
        signalfd_siginfo info;
        if (read(descriptor, &info, sizeof info) == sizeof info && info.ssi_signo == SIGHUP)
            window.rescale();
        else
            application.quit();
    });
    return application.exec();
}
