/// backdrop IN.svg OUT.jpg: renders a background of the skin. Wide dark gradients fall into bands at
/// 8 bits, so the picture is drawn at 16 bits a channel and dithered down.

#include <QImage>
#include <QPainter>
#include <QSvgRenderer>

#include <algorithm>
#include <iostream>
#include <random>

namespace {

constexpr int jpegQuality = 96;

QImage dithered(const QImage &deep)
{
    std::minstd_rand random; // Its fixed seed makes every build give the same file.
    QImage result(deep.size(), QImage::Format_RGB32);
    for (int y = 0; y < deep.height(); ++y) {
        const auto *from = reinterpret_cast<const QRgba64 *>(deep.constScanLine(y));
        auto *to = reinterpret_cast<QRgb *>(result.scanLine(y));
        for (int x = 0; x < deep.width(); ++x) {
            // Two steps wide, or the JPEG coder would smooth it away.
            const int noise = int(random() % 512) - 128;
            const auto narrow = [noise](int value) { return std::clamp((value + noise) / 257, 0, 255); };
            to[x] = qRgb(narrow(from[x].red()), narrow(from[x].green()), narrow(from[x].blue()));
        }
    }
    return result;
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 3) {
        std::cerr << "usage: backdrop IN.svg OUT.jpg\n";
        return 2;
    }
    QSvgRenderer drawing(QString::fromLocal8Bit(argv[1]));
    if (!drawing.isValid()) {
        std::cerr << "backdrop: cannot read " << argv[1] << '\n';
        return 1;
    }
    QImage deep(drawing.defaultSize(), QImage::Format_RGBA64_Premultiplied);
    deep.fill(Qt::black);
    QPainter painter(&deep);
    drawing.render(&painter);
    painter.end();

    if (!dithered(deep).save(QString::fromLocal8Bit(argv[2]), "JPEG", jpegQuality)) {
        std::cerr << "backdrop: cannot write " << argv[2] << '\n';
        return 1;
    }
    return 0;
}
