// texturepack PACK FOLDER
//
// Packs every PNG and SVG file below the folder under its relative path. An SVG is drawn at its own size
// and its name ends in ".png" too, so that the interface need not know what a picture was made from.

#include <texturefile/texturepackfile.h>
#include <texturefile/texturepackwriter.h>

#include <QDirIterator>
#include <QGuiApplication>
#include <QPainter>
#include <QSaveFile>
#include <QSvgRenderer>

#include <cstdio>
#include <cstdlib>

namespace {

[[noreturn]] void fail(const QString &subject, const QString &reason)
{
    std::fprintf(stderr, "texturepack: %s: %s\n", qPrintable(subject), qPrintable(reason));
    std::_Exit(1);
}

QImage drawSvg(const QString &path)
{
    QSvgRenderer drawing(path);
    if (!drawing.isValid() || drawing.defaultSize().isEmpty())
        return {};
    QImage image(drawing.defaultSize(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    drawing.render(&painter);
    return image;
}

QMap<QByteArray, QImage> readPictures(const QDir &folder)
{
    if (!folder.exists())
        fail(folder.path(), "no such folder");

    QMap<QByteArray, QImage> images;
    QDirIterator files(folder.absolutePath(), {"*.png", "*.svg"}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next();
        const QString name = folder.relativeFilePath(path).chopped(3) + "png";
        const QByteArray key = name.toLatin1();
        if (QString::fromLatin1(key) != name || key.size() > velmo::TexturePackImageInfo::longestPath)
            fail(path, "a name must be Latin-1 and at most 255 characters long");
        if (images.contains(key))
            fail(path, "there is another picture of this name");

        images[key] = path.endsWith(".svg", Qt::CaseInsensitive) ? drawSvg(path) : QImage(path);
        if (images[key].isNull())
            fail(path, "not a readable picture");
    }
    return images;
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 3)
        fail("usage", "texturepack PACK FOLDER");

    // Text in a drawing needs fonts, and they an application; no display is needed.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qunsetenv("DISPLAY");
    const QGuiApplication application(argc, argv);

    const QByteArray content = velmo::packTextures(readPictures(QFile::decodeName(argv[2])));
    QSaveFile pack(QFile::decodeName(argv[1]));
    QFileInfo(pack.fileName()).dir().mkpath(".");
    if (!pack.open(QIODevice::WriteOnly) || pack.write(content) != content.size() || !pack.commit())
        fail(pack.fileName(), pack.errorString());
    // The offscreen platform never frees its screen, which would fail a build with the leak checker.
    std::_Exit(0);
}
