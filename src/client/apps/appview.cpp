#include "appview.h"

#include "appengine.h"
#include "application.h"
#include "scriptguard.h"

#include <basekit/logger.h>

#include <QKeyEvent>
#include <QQmlComponent>

namespace velmo {

AppView::AppView(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemIsFocusScope);
    QCoreApplication::instance()->installEventFilter(this);
}

AppView::~AppView() = default;

void AppView::run(const QUrl &source, const QVariantMap &properties)
{
    if (m_engine)
        return;
    m_engine = std::make_unique<AppEngine>(*qmlEngine(this));
    m_guard = std::make_unique<ScriptGuard>(*m_engine);

    connect(m_engine.get(), &QQmlEngine::quit, this, [this] { end(0); });
    connect(m_engine.get(), &QQmlEngine::exit, this, &AppView::end);
    connect(m_guard.get(), &ScriptGuard::interrupted, this, [this] {
        logError() << "Stopped an app whose script did not end";
        m_root.reset();
        emit failed();
    });

    QVariantMap initial = properties;
    initial["parent"] = QVariant::fromValue<QQuickItem *>(this);
    QQmlComponent component(m_engine.get(), source);
    if (component.isReady())
        m_root.reset(component.createWithInitialProperties(initial));
    if (!m_root) {
        logError() << "Cannot show" << source << component.errorString();
        emit failed();
    } else if (m_earlyExitCode) {
        end(*m_earlyExitCode);
    }
}

// Not while the app is being created: the rest of it would take the focus from what comes after it.
void AppView::end(int exitCode)
{
    if (!m_root)
        m_earlyExitCode = exitCode;
    else if (exitCode == 0)
        emit finished();
    else
        emit failed();
}

// A key is offered to shortcuts before it is pressed, and an app's Shortcut would keep it for itself.
bool AppView::eventFilter(QObject *, QEvent *event)
{
    if ((event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress) &&
        static_cast<QKeyEvent *>(event)->key() == Application::HomeKey)
        emit homePressed();
    return false;
}

} // namespace velmo

#include "moc_appview.cpp"
