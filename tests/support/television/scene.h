#pragma once

#include <support/program.h>

#include <QPoint>

namespace velmo::test {

/// The test scene (tests/support/scene), running in place of `client`. PlayPause starts and stops its slider,
/// Pause a fade of the whole screen.
class Scene : public Program {
public:
    /// Places in its frame of 1920x1080. The lamp changes between green and red with each key; the panel is
    /// half-transparent blue; where it is clear, nothing is drawn.
    static constexpr QPoint Lamp{240, 240}, Panel{200, 840}, Clear{1800, 100};

    explicit Scene(const QStringList &arguments = {})
        : Program(QStringList{"/opt/velmo/tests/scene/client"} + arguments)
    {
    }

    /// Such as "pressed Up, released Up".
    QString keys() { return output().split('\n').filter(QRegExp("^(pressed|released)")).join(", "); }
};

} // namespace velmo::test
