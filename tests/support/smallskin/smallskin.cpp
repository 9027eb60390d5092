/*
 * Fills /tmp/home with a link to the installed etc folder and, for write(), a texture pack and a
 * main.qml.
 */
#include "smallskin.h"

#include <support/testing.h>
#include <texturefile/texturepackwriter.h>

#include <filesystem>

namespace velmo::test::smallskin {

void writeDeployment()
{
    // Takes the error instead of an exception, so that a second call, which finds the link in
    // place, does no harm.
    std::error_code exists;
    std::filesystem::create_directory(home, exists);
    std::filesystem::create_symlink("/opt/velmo/etc", home + std::string("/etc"), exists);
}

void write(const QByteArray &members)
{
    // Drawn at (960, 540), this size reaches exactly to the corner of the 1920x1080 scene.
    QImage red(960, 540, QImage::Format_RGB32);
    red.fill(Qt::red);
    writeFile(texturePack, packTextures({{"red.png", red}}));
    writeFile(mainQml, R"(
        import VelmoRuntime 1.0
        import QtQuick 2.15
        Item {
            width: 1920; height: 1080; focus: true
            property int keys: 0
            Keys.onPressed: { ++keys; VelmoRuntime.Log.info("key " + event.key) }
            Image {
                x: 960; y: 540; source: "image://texture/red.png"
                Component.onCompleted: VelmoRuntime.Log.info("scene up")
            }
        )" + members + "\n}\n");
    writeDeployment();
}

} // namespace velmo::test::smallskin
