/// The scenes that are landscapes.

#include "scenes.h"

namespace velmo::studio {

namespace {

// Six colours; loops that may count further take the remainder by 6.
const QColor gay[] = {"#ff6b57", "#ffc93c", "#37c6ab", "#ff8fc7", "#8f7bff", "#ff9a3c"};

// Paints around the origin, which the caller places with at(). Ropes and basket come first, so
// that the envelope covers the ropes' upper ends.
void paintBalloon(Stage &stage, const QColor &colour)
{
    stage.line({{-22, 70}, {-12, 104}, {12, 104}, {22, 70}}, 2, "#6b4a2f");
    stage.box({-16, 100, 32, 24}, 6, "#9a6a3c");
    // From wide to narrow, each gore over the one before, which leaves stripes: the colour
    // outside, cream within, the colour again in the middle.
    for (const double breadth : {1.0, 0.66, 0.26}) {
        QPainterPath gore({-22 * breadth, 72});
        gore.cubicTo(-110 * breadth, -10, -70 * breadth, -78, 0, -78);
        gore.cubicTo(70 * breadth, -78, 110 * breadth, -10, 22 * breadth, 72);
        stage.fillPath(gore, breadth == 0.66 ? QColor("#fff7e6") : colour);
    }
}

// The fish looks to the right; a negative size in at() turns it round. The wag, from -1 to 1,
// moves the tail's tips between -78 and -66, while the body, painted later, hides the roots of
// tail and fin.
void paintFish(Stage &stage, const QColor &colour, double wag)
{
    stage.shape({{-34, 0}, {-72 + 6 * wag, -24}, {-62, 0}, {-72 + 6 * wag, 24}}, colour.darker(115));
    stage.shape({{-18, -18}, {-10, -38}, {18, -20}}, colour.darker(115));
    stage.oval({}, 46, 26, colour);
    stage.oval({10, 0}, 5, 25, QColor("#e0ffffff"));
    stage.oval({-16, 0}, 4, 23, QColor("#e0ffffff"));
    stage.disc({29, -6}, 5, Qt::white);
    stage.disc({30, -6}, 3, "#10202c");
}

// The origin lies on the rails at the left end of the front coach. The others trail to the left,
// 168 apart and 162 long, so the train reaches from -504 to 162.
void paintTrain(Stage &stage)
{
    for (int coach = 0; coach < 4; ++coach) {
        const double left = -168 * coach;
        stage.box({left, -58, 162, 50}, coach == 0 ? 18 : 8, "#c8453c");
        stage.box({left + 4, -22, 154, 4}, 0, "#ffe0a8");
        for (int window = 0; window < 5; ++window)
            stage.box({left + 12 + 29 * window, -49, 21, 19}, 4, "#ffe9b0");
        for (const int wheel : {22, 44, 118, 140})
            stage.disc({left + wheel, -7}, 8, "#1c1428");
    }
}

void paintSkyline(Stage &stage, int row, const QColor &colour)
{
    for (int house = 0; house < 15; ++house) {
        // Rows are 20 apart but hold 15 houses, so no two houses share their random numbers: 0 to
        // 14, then 20 to 34.
        const int id = 20 * row + house;
        // The nearer row is moved by half a house and 90 down. Even the highest front, from 230,
        // ends at 630, below the 620 where the city's street begins, so no foot shows.
        const QRectF front(house * 90 - 45 * row, 230 + 90 * row + 190 * chance(id, 5), 78, 400);
        stage.fillRect(front, colour);
        // Four columns of 14 windows: window 5 is in column 1, row 1. Their properties start at 10
        // to keep clear of the 5 that decides the height.
        for (int window = 0; window < 56; ++window)
            if (chance(id, 10 + window) < 0.45)
                stage.box(
                    {front.topLeft() + QPointF(9 + window % 4 * 16.5, 14 + window / 4 * 24), QSizeF(10, 13)},
                    1, faded("#ffd98a", 0.3 + 0.55 * row));
    }
}

} // namespace

const Scene balloons = {
    [](Stage &stage) {
        stage.sky({"#3aa5f0", "#a5dcfa", "#fdf3d8"});
        stage.glow({210, 150}, 260, "#fff6c8");
        stage.disc({210, 150}, 58, "#ffe56b");
        stage.ridge(560, 30, 2, 0.1, "#9ad48a");
        stage.ridge(620, 26, 2, 0.4, "#6cc069");
        // Painted between two ridges, so that the nearest one overlaps the trees' feet wherever it
        // rises above them.
        for (int i = 0; i < 12; ++i)
            stage.fir({chance(i, 7) * Stage::width, 680}, 0.6 + 0.4 * chance(i, 8), "#2f8a55");
        stage.ridge(682, 12, 3, 0.7, "#4aa956");
    },
    [](Stage &stage) {
        // These clouds only sway, 70 to either side, and so need no margin to vanish in: the first
        // stays between 230 and 370.
        for (int i = 0; i < 4; ++i)
            stage.cloud({300.0 + 280 * i + 70 * stage.swing(1, i / 5.0), 110 + 240 * chance(i, 1)},
                        0.7 + 0.1 * i, "#e8ffffff");
        // Steps of 5/6 spread the six evenly over the crossing. They grow from 0.5 to 1.35 and are
        // painted in that order, so larger ones pass in front. The largest is about 98 wide to
        // either side, within the margin of 130, which hides the jump from one edge to the other.
        for (int i = 0; i < 6; ++i)
            stage.at({stage.crossing(1, i * 5 / 6.0, 130),
                      170 + 260 * chance(i, 2) + 36 * stage.swing(2, chance(i, 3))},
                     0.5 + 0.17 * i, 3 * stage.swing(4, chance(i, 4)), [&] { paintBalloon(stage, gay[i]); });
    }};

const Scene campfire = {
    [](Stage &stage) {
        stage.sky({"#070d26", "#182a55", "#3d4a78"});
        stage.stars(160, 430);
        stage.glow({240, 140}, 170, "#70dfe8ff");
        stage.disc({240, 140}, 42, "#f2f3e6");
        stage.ridge(440, 44, 2, 0.2, "#141f40");
        for (int i = 0; i < 30; ++i)
            stage.fir({i * 44.0, 560}, 1.1 + 1.3 * chance(i, 7), "#0a1428");
        // Comes after the firs to bury their trunks: it lies no lower than 563, and the shortest
        // trunk reaches beyond 568.
        stage.ridge(556, 5, 2, 0, "#141a22");
        stage.shape({{840, 620}, {980, 430}, {1150, 620}}, "#c9702e");
        stage.shape({{935, 620}, {980, 470}, {1020, 620}}, "#ffd07a");
        stage.glow({560, 600}, 400, "#90ff8a2a");
        stage.line({{480, 650}, {640, 616}}, 24, "#4a2a18");
        stage.line({{480, 616}, {640, 650}}, 24, "#5c361e");
    },
    [](Stage &stage) {
        const QColor heat[] = {"#d8f0481e", "#e0ff9422", "#f0ffe27a"};
        // Three layers of five flames, each layer smaller and hotter in colour than the one
        // behind. Flame 7 is in layer 1, in the middle: its size is 0.73 and its height about 153,
        // give or take 19.
        for (int i = 0; i < 15; ++i) {
            // `i / 5` is a whole number, the layer, before it is multiplied: the sizes are 1, 0.73
            // and 0.46.
            const double size = 1 - i / 5 * 0.27;
            const double x = 560 + (i % 5 - 2) * 24 * size;
            // The outer flames are lower, by 46 for each place from the middle. Every flame
            // flickers in a different whole number of rounds, so they do not move together and
            // still close the loop.
            const double tall =
                size * (210 - 46 * std::abs(i % 5 - 2) + 26 * stage.swing(19 + i, chance(i, 1)));
            QPainterPath flame({x, 630});
            flame.cubicTo(x - 70 * size, 610, x - 6, 630 - 0.6 * tall,
                          x + 16 * stage.swing(13 + i, chance(i, 2)), 630 - tall);
            flame.cubicTo(x + 14, 630 - 0.6 * tall, x + 70 * size, 610, x, 630);
            stage.fillPath(flame, heat[i / 5]);
        }
        for (int i = 0; i < 26; ++i) {
            // The age goes from 0 at the fire to 1, when the spark is 420 higher and fully faded,
            // which hides its return. The sideways drift grows with age, so all start from one
            // point.
            const double age = stage.cycle(4 + i % 3, chance(i, 3));
            stage.disc(
                {560 + age * (240 * chance(i, 4) - 100 + 22 * stage.swing(9, chance(i, 5))), 560 - 420 * age},
                3, faded("#ffc45c", 1 - age));
        }
    }};

const Scene city = {[](Stage &stage) {
                        stage.sky({"#120f33", "#4b2a6b", "#e8766a"});
                        stage.stars(90, 300);
                        stage.glow({400, 140}, 180, "#80ffeecc");
                        stage.disc({400, 140}, 50, "#fff3d6");
                        paintSkyline(stage, 0, "#33235a");
                        paintSkyline(stage, 1, "#1b1538");
                        // Has to follow the skylines, as it covers their feet.
                        stage.sky({"#23203a", "#0d0b1c"}, 620);
                        for (int x = 0; x < Stage::width; x += 90)
                            stage.box({double(x), 672, 46, 4}, 2, "#70ffffff");
                    },
                    [](Stage &stage) {
                        // The beams turn around their narrow end at the street's edge, up to 24
                        // degrees either way.
                        for (int i = 0; i < 2; ++i)
                            stage.at({520.0 + 300 * i, 620}, 1, 24 * stage.swing(2, 0.4 * i), [&] {
                                stage.shape({{-4, 0}, {-64, -720}, {64, -720}, {4, 0}}, "#22fff4d0");
                            });
                        for (int i = 0; i < 8; ++i) {
                            // The first four drive left in the far lane, the others right in the
                            // near one, which is painted later and so lies in front. As a size in
                            // at(), -1 mirrors the car without turning it upside down.
                            const int way = i < 4 ? -1 : 1;
                            // A quarter of the way lies between cars, changed by less than 0.1. At
                            // least 0.15 of 1600, or 240, remains, more than the 198 from a car's
                            // tail to the end of its light.
                            stage.at(
                                {stage.crossing(way * (i < 4 ? 2 : 3), i / 4.0 + 0.1 * chance(i, 1), 160),
                                 i < 4 ? 654.0 : 702.0},
                                way, 0, [&] {
                                    stage.shape({{46, -14}, {150, -26}, {150, 4}}, "#38fff0b0");
                                    stage.box({-28, -38, 54, 28}, 12, gay[i % 6].darker(150));
                                    stage.box({-48, -22, 96, 20}, 8, gay[i % 6]);
                                    stage.disc({-26, -2}, 9, "#08070f");
                                    stage.disc({26, -2}, 9, "#08070f");
                                });
                        }
                    }};

const Scene railway = {
    [](Stage &stage) {
        stage.sky({"#35407f", "#d9708a", "#ffc27d"}, -4, 520);
        stage.glow({860, 300}, 360, "#ffe9b8");
        stage.disc({860, 300}, 70, "#fff4d2");
        stage.ridge(370, 52, 3, 0.15, "#a8628c");
    },
    [](Stage &stage) {
        for (int i = 0; i < 3; ++i)
            stage.cloud({stage.crossing(-1, i / 3.0, 140), 100 + 110 * chance(i, 1)}, 0.7 + 0.2 * i,
                        "#70ffe2d6");
        // Everything outside runs to the left, and faster the nearer it is: one round for these
        // hills, two for the next, three for the piers, four for the firs. The train seems to
        // speed to the right though it hardly moves.
        stage.ridge(460, 34, 2, stage.cycle(1), "#6d4479", 620);
        stage.ridge(540, 20, 3, stage.cycle(2), "#432f5e");
        stage.fillRect(QRectF(0, 580, Stage::width, 18), "#241a38");
        // The way is 1280 + 2 * 80 = 1440 long, so nine piers stand 160 apart. That is just the
        // width of their tops, which therefore meet in unbroken arches. Another count or margin
        // would open gaps.
        for (int i = 0; i < 9; ++i)
            stage.at({stage.crossing(-3, i / 9.0, 80), 596}, 1, 0, [&] {
                stage.shape(
                    {{-80, 0}, {80, 0}, {30, 22}, {14, 60}, {14, 130}, {-14, 130}, {-14, 60}, {-30, 22}},
                    "#241a38");
            });
        // Drifts by 50 once in the film and jolts by 0.6 in 32 rounds.
        stage.at({760 + 50 * stage.swing(1), 580 + 0.6 * stage.swing(32)}, 1, 0, [&] { paintTrain(stage); });
        // Rooted at 740, below the stage's edge, so that only the upper parts rush past in front
        // of the train.
        for (int i = 0; i < 7; ++i)
            stage.fir({stage.crossing(-4, chance(i, 2), 90), 740}, 1.2 + chance(i, 3), "#150f24");
    }};

const Scene reef = {
    [](Stage &stage) {
        stage.sky({"#2cc0dc", "#0d6fae", "#083a6b"});
        // The shafts start above the stage, at -40, so their upper ends stay out of sight.
        for (int i = 0; i < 6; ++i)
            stage.at({120.0 + 200 * i, -40}, 1, -14, [&] {
                stage.shape({{-20, 0}, {30, 0}, {90, 800}, {-50, 800}}, "#0effffff");
            });
        stage.ridge(560, 36, 3, 0.3, "#0a4a7c");
        stage.ridge(668, 12, 2, 0, "#d9bd8a");
        // Nine clumps of seven branches: `i / 7` is the clump and `i % 7` the branch. All branches
        // of a clump share a foot, as its chance depends on the clump alone, and lean from -51 to
        // 51; branch 3 stands upright.
        for (int i = 0; i < 63; ++i) {
            const QPointF foot(90 + i / 7 * 140 + 50 * chance(i / 7, 1), 700);
            const QPointF tip = foot + QPointF((i % 7 - 3) * 17, -40 - 70 * chance(i, 2));
            stage.line({foot, {tip.x(), (foot.y() + tip.y()) / 2}, tip}, 12, gay[i / 7 % 6].darker(125));
        }
    },
    [](Stage &stage) {
        for (int i = 0; i < 12; ++i) {
            QVector<QPointF> weed;
            // The sway grows with the joint, so the foot at 724 stays put, and each joint lags a
            // twelfth of a round behind the one below, which sends a wave up the stem.
            for (int joint = 0; joint < 9 + i % 5; ++joint)
                weed << QPointF(chance(i, 9) * Stage::width +
                                    2.2 * joint * stage.swing(4, chance(i, 8) - joint / 12.0),
                                724 - 20 * joint);
            stage.line(weed, 11, i % 2 ? "#1f9e6e" : "#35b87a");
        }
        // Every third fish swims left. Later ones are larger and pass in front. The tilt runs a
        // quarter of a round ahead of the bobbing, so that a fish points down while it sinks and
        // up while it rises.
        for (int i = 0; i < 13; ++i) {
            const int way = i % 3 ? 1 : -1;
            stage.at({stage.crossing(way, chance(i, 3), 120),
                      100 + 440 * chance(i, 4) + 18 * stage.swing(3, chance(i, 5))},
                     way * (0.4 + 0.07 * i), 5 * stage.swing(3, chance(i, 5) + 0.25),
                     [&] { paintFish(stage, gay[i % 6], stage.swing(24, chance(i, 6))); });
        }
        // Three columns, at 230, 620 and 1010. A bubble rises from 740 to -20, and with a radius
        // of at most 9 it is off the stage at both ends when it starts again.
        for (int i = 0; i < 22; ++i) {
            const double radius = 3 + 6 * chance(i, 11);
            stage.ring({230 + i % 3 * 390 + 14 * stage.swing(8, chance(i, 12)),
                        740 - 760 * stage.cycle(2 + i % 2, chance(i, 13))},
                       radius, radius, 1.6, "#90ffffff");
        }
    }};

const Scene regatta = {
    [](Stage &stage) {
        // The sky ends at 480 as the sea, painted by the action, covers everything from there
        // down.
        stage.sky({"#2f8fdd", "#9fd8f2", "#ffe9c2"}, -4, 480);
        stage.glow({420, 170}, 240, "#fffbe0");
        stage.disc({420, 170}, 50, "#fffdf0");
        stage.oval({1130, 470}, 260, 90, QColor("#6f9b6a"));
        stage.shape({{1070, 395}, {1082, 220}, {1118, 220}, {1130, 395}}, "#fbf7ee");
        // The bands widen with the tower: 42.7 across at 255, 52 at 325.
        for (const double top : {255.0, 325.0})
            stage.box({1080 - (top - 235) / 15, top, 40 + (top - 235) / 7.5, 32}, 0, "#e04b3f");
        stage.box({1086, 192, 28, 28}, 3, "#ffe27a");
        stage.shape({{1076, 194}, {1100, 168}, {1124, 194}}, "#e04b3f");
    },
    [](Stage &stage) {
        const QColor water[] = {"#3aa7cf", "#2490c2", "#1679b0", "#0d6199"};
        // From far to near. Each boat is painted before the wave at its own level, which then
        // hides the bottom of the hull; swapping the two would leave the boats standing on the
        // water.
        for (int i = 0; i < 4; ++i) {
            const double level = 455 + 68 * i;
            stage.at({stage.crossing(1, i * 0.62, 150), level - 8 + 4 * stage.swing(8, i / 3.0)},
                     0.55 + 0.27 * i, 4 * stage.swing(8, i / 3.0 + 0.25), [&] {
                         stage.shape({{-4, -22}, {-4, -170}, {-74, -22}}, "#fffdf6");
                         stage.shape({{3, -22}, {3, -152}, {40, -90}, {62, -22}}, gay[i]);
                         stage.shape({{-78, -16}, {84, -16}, {56, 22}, {-62, 22}}, "#27354f");
                     });
            // Each wave reaches 100 down, while the next starts 68 lower, so no gap opens between
            // them; the last goes past the stage's bottom. Neighbouring waves run in opposite
            // directions.
            stage.ridge(level, 3 + 1.5 * i, 9 - i, stage.cycle(i % 2 ? 1 : -1), water[i], level + 100);
        }
        for (int i = 0; i < 5; ++i) {
            // The wing tips beat between -15 and 1 around the fixed joints at -7, 20 times in the
            // film.
            const double wing = -7 + 8 * stage.swing(20, chance(i, 1));
            stage.at({stage.crossing(-1, 0.06 * i, 40), 90 + 130 * chance(i, 2)}, 1, 0, [&] {
                stage.line({{-22, wing}, {-9, -7}, {0, 0}, {9, -7}, {22, wing}}, 4, Qt::white);
            });
        }
    }};

} // namespace velmo::studio
