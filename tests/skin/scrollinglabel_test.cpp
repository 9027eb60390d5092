#include <support/testing.h>

#include <QAnimationDriver>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickItem>

namespace velmo::test {
namespace {

/// The frames of a display that come when the test asks for them.
class Frames : public QAnimationDriver {
public:
    Frames() { install(); }
    ~Frames() override { uninstall(); }

    void next()
    {
        if (!isRunning())
            return; // Qt waits for the end of a pause by the clock.
        m_time += 16;
        advance();
    }
    qint64 elapsed() const override { return m_time; }

private:
    qint64 m_time = 0;
};

TEST(ScrollingLabel, IsBackInItsPlaceAsSoonAsTheFocusLeaves)
{
    Frames frames;
    QQmlEngine engine;
    engine.addImportPath("/opt/velmo/skin/velmo/imports");
    QQmlComponent component(&engine);
    component.setData(R"(
        import Velmo.Kit 1.0
        ScrollingLabel { width: 200; text: "A name that is far too long for its row" })",
                      {});
    const std::unique_ptr<QObject> object(component.create());
    auto *label = qobject_cast<QQuickItem *>(object.get());
    ASSERT_TRUE(label) << qPrintable(component.errorString());

    const auto moves = [&](double distance) {
        return waitUntil([&] {
            frames.next();
            return label->childrenRect().x() <= -distance;
        });
    };

    object->setProperty("revealing", true);
    ASSERT_TRUE(moves(1));
    object->setProperty("revealing", false);
    // The animation is still there.
    frames.next();
    EXPECT_EQ(label->childrenRect().x(), 0);

    object->setProperty("revealing", true);
    EXPECT_TRUE(moves(label->implicitWidth() - label->width()));
}

} // namespace
} // namespace velmo::test
