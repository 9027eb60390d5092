#pragma once

#include <QQuickItem>

namespace velmo {

/// The place of the web browser in the scene; it starts none yet. Created by QML.
class OperaWebView : public QQuickItem {
    Q_OBJECT

public:
    explicit OperaWebView(QQuickItem *parent = nullptr) : QQuickItem(parent) {}
};

} // namespace velmo
