/*
 * Shows Qt windows on the television and checks its pixels and where the keys go. Each window
 * paints its left half, so a test can change the colour, ask for an update and wait for the pixel.
 * The windows need the application that main() creates before the tests run.
 */
#include <television.h>

#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QRasterWindow>

namespace velmo::test {
namespace {

/// Paints its left half; the rest stays clear.
class PaintedWindow : public QRasterWindow {
public:
    explicit PaintedWindow(const QColor &colour) : colour(colour)
    {
        // Without an alpha channel the unpainted half could not be clear.
        QSurfaceFormat translucent;
        translucent.setAlphaBufferSize(8);
        setFormat(translucent);
        setGeometry(50, 50, 100, 100);
        showNormal();
    }

    QColor colour;
    QList<int> keys;

protected:
    void paintEvent(QPaintEvent *) override { QPainter(this).fillRect(0, 0, width() / 2, height(), colour); }
    void keyPressEvent(QKeyEvent *event) override { keys << event->key(); }
};

TEST(Windows, TheOneOnTopFillsTheScreenAndHasTheKeys)
{
    const Server server;
    PaintedWindow lower(Qt::red);
    // Column 639 is the last of the left half of 1280, so the window fills the screen despite the
    // 100 by 100 it asked for.
    EXPECT_TRUE(tv::waitForPixel(639, 719, Qt::red));
    EXPECT_EQ(lower.geometry(), QRect(0, 0, 1280, 720));
    {
        PaintedWindow upper(Qt::green);
        EXPECT_TRUE(tv::waitForPixel(0, 0, Qt::green));
        // Repainted while covered: the blue must not come through, and has to be there once the
        // upper window is gone.
        lower.colour = Qt::blue;
        lower.update();
        tv::press("Up");
        EXPECT_TRUE(waitUntil([&] { return upper.keys == QList<int>{Qt::Key_Up}; }));
        EXPECT_EQ(tv::pixel(0, 0), Qt::green);
    }
    EXPECT_TRUE(tv::waitForPixel(0, 0, Qt::blue));
    tv::press("Down");
    EXPECT_TRUE(waitUntil([&] { return lower.keys == QList<int>{Qt::Key_Down}; }));

    lower.hide();
    EXPECT_TRUE(tv::waitForPixel(0, 0, Qt::black));
    lower.show();
    EXPECT_TRUE(tv::waitForPixel(0, 0, Qt::blue));
}

TEST(Windows, ARepaintedPartReplacesWhatWasThere)
{
    const Server server;
    PaintedWindow window(Qt::green);
    ASSERT_TRUE(tv::waitForPixel(0, 0, Qt::green));
    // QRasterWindow's second paint is a whole one too, whatever is asked for.
    window.colour = Qt::red;
    window.update();
    ASSERT_TRUE(tv::waitForPixel(0, 0, Qt::red));

    window.colour = QColor(0, 0, 255, 128);
    window.update(QRect(100, 100, 50, 50));
    // Half-transparent blue on the black screen gives 128. Had it been blended over the old red,
    // about half of that would remain.
    EXPECT_TRUE(tv::waitForPixel(149, 149, {0, 0, 128}));
    // The part covers columns 100 to 149, so this is the first pixel outside it.
    EXPECT_EQ(tv::pixel(150, 149), Qt::red);
}

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
