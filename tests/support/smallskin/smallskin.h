#pragma once

#include <QString>

/// An application folder, for RIZ2_HOME, with the real deployment and a skin that a test can rely on.
namespace velmo::test::smallskin {

constexpr char home[] = "/tmp/home";
constexpr char mainQml[] = "/tmp/home/skin/velmo/windows/main.qml";
constexpr char texturePack[] = "/tmp/home/skin/velmo/graphics/Textures.xbt";

/// Makes the folder, without a skin.
void writeDeployment();
/// The scene's lower right quarter is a red texture and the rest is empty. It logs "scene up" when it is
/// complete and "key N" with each key's code. The members are QML that is added to its root item.
void write(const QByteArray &members = {});

} // namespace velmo::test::smallskin
