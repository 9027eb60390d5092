/// The scenes that a station's graphics department would make.

#include "scenes.h"

namespace velmo::studio {

namespace {

// Turn 0 lies to the right of the centre and a quarter turn below it, as y grows downwards.
// Unequal radii give a circle seen at a slant.
QPointF around(QPointF centre, double across, double down, double turns)
{
    return centre + QPointF(across * std::cos(2 * M_PI * turns), down * std::sin(2 * M_PI * turns));
}

/// The Earth from 75 degrees north to 55 south, as much as a few ovals can tell.
bool isLand(double east, double north)
{
    constexpr struct {
        double east, north, across, down;
    } lands[] = {{-102, 50, 28, 17}, {-135, 64, 30, 8}, {-100, 26, 10, 12}, {-42, 72, 16, 9},
                 {-58, -8, 19, 16},  {-66, -32, 9, 21}, {12, 17, 29, 16},   {25, -8, 15, 26},
                 {18, 50, 24, 10},   {95, 58, 72, 15},  {88, 35, 42, 13},   {78, 18, 7, 11},
                 {104, 14, 7, 12},   {134, -25, 20, 11}};
    // A point is inside an oval when its distance, measured in the oval's own radii, is below 1.
    // 100 west, 40 north is 0.07 and 0.59 away from the first one, together 0.59, and so is land.
    // No oval crosses 180 degrees, so plain differences do.
    return std::any_of(std::begin(lands), std::end(lands), [=](const auto &land) {
        return std::hypot((east - land.east) / land.across, (north - land.north) / land.down) < 1;
    });
}

void paintSun(Stage &stage)
{
    for (int ray = 0; ray < 12; ++ray) {
        // The wheel turns by one gap of 30 degrees in a cycle. Then each ray stands where the next
        // one stood, so the restart does not show.
        const double turns = (ray + stage.cycle(6)) / 12;
        stage.line({around({}, 54, 54, turns), around({}, 70, 70, turns)}, 7, "#ffd54a");
    }
    stage.disc({}, 40, "#ffd54a");
}

// Both halves of the weather scene walk through this table with x from 220 in steps of 280, which
// keeps the pictures over their panels.
constexpr struct {
    const char *time;
    const char *warmth;
    bool sun, cloud, rain;
} forecast[] = {{"Morning", "58°", true, true, false},
                {"Midday", "72°", true, false, false},
                {"Evening", "66°", false, true, false},
                {"Night", "54°", false, true, true}};

// The rounds are whole, so that each planet is back at its start when the cycle ends. They and the
// radius also pick the extras in the scene: the moon goes to the planet with 2 rounds, the ring to
// the one with a radius above 30.
constexpr struct {
    double distance, radius;
    int rounds;
    const char *colour;
} planets[] = {{150, 10, 4, "#c9b8a4"},
               {230, 17, 3, "#f0c27a"},
               {320, 19, 2, "#4fa3f0"},
               {420, 14, 1, "#e2683f"},
               {560, 34, 1, "#e6cfa0"}};

/// The first eleven wear red.
QPointF placeOf(const Stage &stage, int player)
{
    constexpr QPointF formation[] = {{110, 380}, {290, 160}, {270, 310}, {270, 450}, {290, 600}, {500, 200},
                                     {470, 380}, {520, 560}, {830, 190}, {880, 370}, {820, 560}};
    const QPointF home = formation[player % 11];
    const double reach = player % 11 ? 52 : 14;
    // The second eleven stand mirrored: player 12 takes place 1 at width - 290. The ball asks for
    // these places too, and so meets the players wherever they have strayed.
    return QPointF(player < 11 ? home.x() : Stage::width - home.x(), home.y()) +
           reach * QPointF(stage.swing(1) + 0.6 * stage.swing(3, chance(player, 1)),
                           0.7 * stage.swing(2, chance(player, 2)));
}

} // namespace

const Scene globe = {
    [](Stage &stage) {
        stage.sky({"#06153a", "#0c3278", "#06153a"});
        stage.glow({880, 360}, 460, "#a03c9bff");
        QRadialGradient sea({800, 270}, 380);
        sea.setStops({{0, "#1f6fd6"}, {1, "#082258"}});
        stage.oval({880, 360}, 260, 260, sea);
        stage.label({300, 300}, 92, "WORLD", Qt::white);
        stage.label({300, 392}, 92, "REPORT", "#7cc4ff");
    },
    [](Stage &stage) {
        for (double north = -54; north < 78; north += 4) {
            const double girth = std::cos(north * M_PI / 180);
            // The step widens as the rows shrink, so that dots stay equally far apart: 4 degrees
            // near the equator, 9.8 at 66 north. At a pole girth would be 0, so the rows have to
            // stop short of it.
            for (double east = -180; east < 180; east += 4 / girth) {
                // As if seen from above, x points to the viewer and y to the right. Only x > 0 is
                // on the near side, where the dots grow and brighten towards the middle.
                const QPointF level = around({}, girth, girth, east / 360 + stage.cycle(1));
                if (level.x() > 0 && isLand(east, north))
                    stage.oval({880 + 256 * level.y(), 360 - 256 * std::sin(north * M_PI / 180)},
                               1.5 + 4.5 * level.x(), 2.5 + 3.5 * girth, faded("#d6f0ff", 0.3 + level.x()));
            }
        }
        for (int i = 0; i < 3; ++i)
            stage.glow(around({880, 360}, 290 + 14 * i, 290 + 14 * i, stage.cycle(i + 1, i / 3.0)), 16,
                       "#ffd98a");
        stage.box({126, 462, 190 + 160 * stage.swing(2), 8}, 4, "#ff5a4e");
    }};

const Scene orbits = {
    [](Stage &stage) {
        stage.sky({"#05050f", "#100b2a", "#05050f"});
        stage.glow({230, 170}, 460, "#606a3cc8");
        stage.glow({1080, 590}, 480, "#501f7fb8");
        stage.stars(420, Stage::height);
        for (const auto &planet : planets)
            stage.ring({640, 370}, planet.distance, 0.46 * planet.distance, 1.4, "#38ffffff");
        stage.glow({640, 370}, 190, "#ffb03c");
        stage.disc({640, 370}, 48, "#fff0b8");
    },
    [](Stage &stage) {
        for (int i = 0; i < 90; ++i) {
            const double distance = 465 + 40 * chance(i, 1);
            stage.disc(around({640, 370}, distance, 0.46 * distance, stage.cycle(1, chance(i, 2))),
                       1 + chance(i, 3), "#b0a89c");
        }
        for (const auto &[distance, radius, rounds, colour] : planets) {
            const double turns = stage.cycle(rounds, distance / 310);
            // The factor 0.46 has to match the rings in the still half, or the planets leave their
            // tracks.
            const QPointF centre = around({640, 370}, distance, 0.46 * distance, turns);
            // Negative radii point back at the sun: a planet to the right of it has its bright
            // spot 0.6 of a radius to the left.
            QRadialGradient daylight(around(centre, -0.6 * radius, -0.6 * radius, turns), 1.7 * radius);
            daylight.setStops({{0, QColor(colour).lighter(120)}, {1, QColor(colour).darker(420)}});
            if (radius > 30)
                stage.ring(centre, 2 * radius, 0.6 * radius, 9, "#90e6d6b0");
            stage.oval(centre, radius, radius, daylight);
            if (rounds == 2)
                stage.disc(around(centre, 36, 20, stage.cycle(10)), 4, "#e0e0e0");
        }
    }};

const Scene pitch = {
    [](Stage &stage) {
        for (int strip = 0; strip < 16; ++strip)
            stage.fillRect(QRectF(80 * strip, -4, 81, 730), strip % 2 ? "#2f9448" : "#288640");
        const QColor chalk("#d0ffffff");
        stage.line({{640, 100}, {70, 100}, {70, 660}, {1210, 660}, {1210, 100}, {640, 100}, {640, 660}}, 4,
                   chalk);
        stage.ring({640, 380}, 86, 86, 4, chalk);
        for (const int side : {-1, 1}) {
            // Drawn from the centre spot, where 570 is the goal line at 1210; side -1 gives the
            // other end. The negative width of the third area puts the goal outside the line.
            stage.at({640, 380}, side, 0, [&] {
                for (const QSizeF area : {QSizeF(170, 160), QSizeF(60, 76), QSizeF(-26, 40)})
                    stage.line({{570, -area.height()},
                                {570 - area.width(), -area.height()},
                                {570 - area.width(), area.height()},
                                {570, area.height()}},
                               4, chalk);
            });
        }
        stage.box({70, 36, 330, 48}, 10, "#e00c1a2a");
        stage.label({235, 60}, 26, "Harbor  2 : 1  Summit", Qt::white);
    },
    [](Stage &stage) {
        for (int player = 0; player < 22; ++player) {
            const QPointF place = placeOf(stage, player);
            stage.oval(place + QPointF(5, 7), 16, 12, QColor("#40000000"));
            stage.disc(place, 16, Qt::white);
            stage.disc(place, 13, player % 11 == 0 ? "#ffd23c" : player < 11 ? "#e6402f" : "#2559d9");
        }
        // Ends with the player it begins with, so that the ball is in the same place when the
        // cycle starts anew.
        constexpr int passes[] = {0, 2, 5, 6, 10, 9, 11, 15, 17, 21, 20, 0};
        const double progress = stage.cycle(1) * (std::size(passes) - 1);
        const int pass = int(progress);
        // Fast at first, then slower, and over after 1 / 1.4 or 71 % of the pass; for the rest the
        // ball stays with its receiver. Half the time gives 1 - 0.3 * 0.3 = 0.91 of the way.
        const double flown = 1 - std::pow(1 - std::min(1.4 * (progress - pass), 1.0), 2);
        const QPointF ball =
            placeOf(stage, passes[pass]) * (1 - flown) + placeOf(stage, passes[pass + 1]) * flown;
        stage.disc(ball + QPointF(16, 16), 8, "#50000000");
        stage.disc(ball + QPointF(14, 12 - 22 * std::sin(M_PI * flown)), 8, Qt::white);
    }};

const Scene record = {
    [](Stage &stage) {
        stage.sky({"#2a0f52", "#a12a78", "#ff8a4c"});
        stage.glow({640, 300}, 420, "#80ffc4e0");
        stage.disc({640, 300}, 230, "#14101c");
        // Circles about the hub look the same at any turn, so they can stay in the still half.
        for (int groove = 100; groove < 224; groove += 12)
            stage.ring({640, 300}, groove, groove, 1.5, "#24ffffff");
    },
    [](Stage &stage) {
        stage.at({640, 300}, 1, 360 * stage.cycle(8), [&] {
            stage.disc({}, 84, "#ffc93c");
            stage.label({0, -36}, 30, "SIDE A", "#2a0f52");
            stage.label({0, 40}, 24, "33 ⅓", "#2a0f52");
            stage.disc({}, 8, "#14101c");
        });
        stage.line({{940, 130}, {900, 330}, {790 + 2 * stage.swing(8), 400}}, 11, "#e8e4f0");
        stage.disc({940, 130}, 26, "#bdb6cf");
        const double beat = 1 - stage.cycle(32);
        for (int bar = 0; bar < 24; ++bar) {
            const double level =
                60 + 70 * beat * chance(bar, 1) + 40 * stage.swing(9 + bar % 7, chance(bar, 2));
            // Each bar ends at 740 whatever its level, so only its top moves.
            stage.box({166.0 + 40 * bar, 700 - level, 28, level + 40}, 10,
                      QColor::fromHsv(170 + 4 * bar, 110, 255));
        }
    }};

const Scene weather = {
    [](Stage &stage) {
        stage.sky({"#1565c8", "#4fb0f0", "#bfe6fb"});
        stage.ridge(670, 18, 2, 0.2, "#5cb87a");
        stage.label({640, 130}, 60, "Your day ahead", Qt::white);
        double x = 220;
        for (const auto &part : forecast) {
            stage.box({x - 120, 210, 240, 390}, 28, "#600a3470");
            stage.label({x, 256}, 32, part.time, "#d8ecff");
            stage.label({x, 536}, 68, part.warmth, Qt::white);
            x += 280;
        }
    },
    [](Stage &stage) {
        double x = 220;
        for (const auto &part : forecast) {
            // The flag counts as 0 or 1: a sun with a cloud moves to x + 22 and y 368 and shrinks,
            // to look out from behind it. The order of sun, rain and cloud lets the cloud cover
            // the other two.
            if (part.sun)
                stage.at({x + 22 * part.cloud, 384.0 - 16 * part.cloud}, part.cloud ? 0.8 : 1, 0,
                         [&] { paintSun(stage); });
            for (int drop = 0; part.rain && drop < 6; ++drop) {
                const double fall = stage.cycle(14, chance(drop, 1));
                const QPointF tip(x - 44 + 20 * drop - 12 * fall, 410 + 66 * fall);
                // The strength is 0 at the bottom, so that the drop's jump back to the top is not
                // seen.
                stage.line({tip, tip + QPointF(3, -14)}, 5, faded("#bfe6ff", 2 - 2 * fall));
            }
            if (part.cloud)
                stage.cloud({x + 12 * stage.swing(3, x / 900), part.rain ? 380.0 : 400.0}, 0.85,
                            part.rain ? "#cfd9e8" : "#ffffff");
            x += 280;
        }
        for (int i = 0; i < 3; ++i)
            stage.cloud({stage.crossing(1, i / 3.0, 120), 640.0 + 14 * i}, 0.6, "#c0ffffff");
    }};

} // namespace velmo::studio
