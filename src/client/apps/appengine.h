#pragma once

#include <QQmlEngine>

namespace velmo {

/// The QML engine of one run of an app, with the imports, pictures, network and managers of the interface's.
/// Owned by an AppView; lives on the GUI thread.
class AppEngine : public QQmlEngine {
public:
    explicit AppEngine(const QQmlEngine &interface);
    ~AppEngine() override;
};

} // namespace velmo
