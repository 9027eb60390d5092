#pragma once

#include "clienttest.h"

#include <QVariant>

namespace velmo::test {

/// Shows the small skin, with these members added, in a window.
Application &showScene(const QByteArray &members = {});
/// The value of a JavaScript expression as the scene's root item sees it; an error fails the test.
QVariant evaluate(const QString &expression);

} // namespace velmo::test
