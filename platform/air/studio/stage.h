#pragma once

#include <QPainter>
#include <QPainterPath>

#include <cmath>
#include <functional>

namespace velmo::studio {

/// The same for the same two numbers, from 0 to 1: where the twelfth star stands, how large the third fish
/// is.
inline double chance(int thing, int property)
{
    uint32_t bits = thing * 0x9E3779B1u + property * 0x85EBCA77u + 1;
    bits = (bits ^ bits >> 16) * 0x7FEB352D;
    bits = (bits ^ bits >> 15) * 0x846CA68B;
    return (bits ^ bits >> 16) / 4294967296.0;
}

inline QColor faded(QColor colour, double opacity)
{
    colour.setAlphaF(std::clamp(opacity, 0.0, 1.0));
    return colour;
}

/// A painter with the few shapes that the scenes are made of. Motion goes by cycle() and swing(), with whole
/// numbers of rounds, so that a film's end meets its beginning.
class Stage : public QPainter {
public:
    static constexpr double width = 1280;
    static constexpr double height = 720;

    explicit Stage(QPaintDevice *device) : QPainter(device)
    {
        setRenderHint(Antialiasing);
        setPen(Qt::NoPen);
    }

    /// Goes from 0 to 1 so many times in the film.
    double cycle(int rounds, double ahead = 0) const { return std::fmod(phase * rounds + ahead + 100, 1); }
    /// From -1 to 1.
    double swing(int rounds, double ahead = 0) const { return std::sin(2 * M_PI * cycle(rounds, ahead)); }
    /// Where something is that crosses the stage, and a margin on either side.
    double crossing(int rounds, double ahead, double margin) const
    {
        return cycle(rounds, ahead) * (width + 2 * margin) - margin;
    }

    /// Paints around a point, at a scale, turned by so many degrees.
    void at(QPointF point, double size, double turn, const std::function<void()> &paint)
    {
        save();
        translate(point);
        scale(size, std::abs(size));
        rotate(turn);
        paint();
        restore();
    }

    void sky(std::initializer_list<QColor> colours, double top = -4, double bottom = height + 4)
    {
        QLinearGradient gradient(0, top, 0, bottom);
        int index = 0;
        for (const QColor &colour : colours)
            gradient.setColorAt(double(index++) / (colours.size() - 1), colour);
        fillRect(QRectF(0, top, width, bottom - top), gradient);
    }

    void oval(QPointF centre, double across, double down, const QBrush &brush)
    {
        setBrush(brush);
        drawEllipse(centre, across, down);
    }
    void disc(QPointF centre, double radius, const QColor &colour) { oval(centre, radius, radius, colour); }

    void glow(QPointF centre, double radius, const QColor &colour)
    {
        QRadialGradient gradient(centre, radius);
        gradient.setStops({{0, colour}, {0.4, faded(colour, colour.alphaF() / 3)}, {1, faded(colour, 0)}});
        oval(centre, radius, radius, gradient);
    }

    void box(const QRectF &rect, double rounding, const QColor &colour)
    {
        setBrush(colour);
        drawRoundedRect(rect, rounding, rounding);
    }

    void shape(const QVector<QPointF> &corners, const QColor &colour)
    {
        setBrush(colour);
        drawPolygon(corners);
    }

    void line(const QVector<QPointF> &points, double thickness, const QColor &colour)
    {
        QPainterPath path;
        path.addPolygon(points);
        strokePath(path, QPen(colour, thickness, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }

    void ring(QPointF centre, double across, double down, double thickness, const QColor &colour)
    {
        QPainterPath path;
        path.addEllipse(centre, across, down);
        strokePath(path, QPen(colour, thickness));
    }

    /// Fills what lies below a line of hills or waves, which repeats after the stage's width and is moved on
    /// by `shift` of it.
    void ridge(double level, double swell, int bumps, double shift, const QColor &colour,
               double bottom = height + 4)
    {
        QVector<QPointF> corners = {{width, bottom}, {0, bottom}};
        for (double x = 0; x <= width; x += 10) {
            const double angle = 2 * M_PI * (x / width + shift);
            corners << QPointF(x, level + swell * (std::sin(bumps * angle + level) +
                                                   0.4 * std::sin((2 * bumps + 1) * angle)));
        }
        shape(corners, colour);
    }

    void cloud(QPointF centre, double size, const QColor &colour)
    {
        QPainterPath path;
        path.setFillRule(Qt::WindingFill);
        path.addRoundedRect(-90, -10, 180, 46, 23, 23);
        path.addEllipse({-28, -8}, 38, 38);
        path.addEllipse({26, -14}, 46, 46);
        at(centre, size, 0, [&] { fillPath(path, colour); });
    }

    void fir(QPointF foot, double size, const QColor &colour)
    {
        at(foot, size, 0, [&] {
            shape({{0, -100},
                   {16, -66},
                   {8, -66},
                   {24, -36},
                   {14, -36},
                   {32, -6},
                   {4, -6},
                   {4, 8},
                   {-4, 8},
                   {-4, -6},
                   {-32, -6},
                   {-14, -36},
                   {-24, -36},
                   {-8, -66},
                   {-16, -66}},
                  colour);
        });
    }

    void stars(int count, double bottom)
    {
        for (int i = 0; i < count; ++i)
            disc({chance(i, 1) * width, chance(i, 2) * bottom}, 0.8 + 1.4 * chance(i, 3),
                 faded(Qt::white, 0.25 + 0.7 * chance(i, 4)));
    }

    void label(QPointF centre, int size, const QString &text, const QColor &colour)
    {
        QFont font("Inter");
        font.setPixelSize(size);
        font.setWeight(QFont::DemiBold);
        QPainterPath path;
        path.addText(0, 0, font, text);
        fillPath(path.translated(centre + QPointF(-path.boundingRect().center().x(), 0.36 * size)), colour);
    }

    /// How much of the film has passed, from 0 to 1.
    double phase = 0;
};

} // namespace velmo::studio
