#pragma once

#include <QQuickItem>

#include <memory>
#include <optional>

class QQmlEngine;

namespace velmo {

class ScriptGuard;

/// Shows QML that belongs to an app. It runs in an engine of its own, so its types, singletons and memory
/// end with it, and no app or version meets what another has left. Created by QML.
class AppView : public QQuickItem {
    Q_OBJECT

public:
    explicit AppView(QQuickItem *parent = nullptr);
    ~AppView() override;

    /// Creates the file's root item with these properties; once.
    Q_INVOKABLE void run(const QUrl &source, const QVariantMap &properties);

signals:
    /// The app has called Qt.quit(), or Qt.exit() with 0.
    void finished();
    /// It has not loaded, has hung, or has called Qt.exit() with another number.
    void failed();
    /// Whatever the app does with its keys.
    void homePressed();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void end(int exitCode);

    std::optional<int> m_earlyExitCode;
    // Destroyed from the last to the first: an app's last words are still guarded.
    std::unique_ptr<QQmlEngine> m_engine;
    std::unique_ptr<ScriptGuard> m_guard;
    std::unique_ptr<QObject> m_root;
};

} // namespace velmo
