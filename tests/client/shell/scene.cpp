/*
 * Shows a small skin in the client's window and runs scripts on its root item. evaluate() needs a
 * scene to be showing, so showScene() comes first.
 */
#include "scene.h"

#include "view/declarativeview.h"

#include <smallskin/smallskin.h>

#include <QQmlExpression>
#include <QQuickItem>

namespace velmo::test {

namespace {

// The Application reads its folder before any test runs.
const bool usesSmallSkin = (smallskin::writeDeployment(), qputenv("RIZ2_HOME", smallskin::home));

} // namespace

Application &showScene(const QByteArray &members)
{
    smallskin::write(members);
    EXPECT_TRUE(client().loadSkin("velmo"));
    client().loadTranslation();
    EXPECT_TRUE(client().show("main.qml", false));
    // Waits for focus, so that a test starts with a scene that is ready for input.
    EXPECT_TRUE(waitUntil([] { return evaluate("activeFocus").toBool(); }));
    return client();
}

QVariant evaluate(const QString &expression)
{
    QQuickItem *root = client().declarativeView()->rootObject();
    // The root item is the script's scope, so added members can be named directly.
    QQmlExpression script(qmlContext(root), root, expression);
    const QVariant value = script.evaluate();
    EXPECT_FALSE(script.hasError()) << qPrintable(script.error().toString());
    return value;
}

} // namespace velmo::test
