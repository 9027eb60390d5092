#pragma once

/// mpv as the yardstick for the time to a first picture, where it is installed.

#include <support/program.h>

#include <QRegularExpression>

#include <algorithm>
#include <vector>

namespace velmo::test {

inline double median(std::vector<double> values)
{
    std::sort(values.begin(), values.end());
    return values.empty() ? 0 : values[values.size() / 2];
}

/// In milliseconds, from "Opening" to the first frame; its own start is not counted.
inline double mpvFirstPicture(const QString &file)
{
    run({"mpv", "--no-config", "--vo=null", "--ao=null", "--frames=2", "--log-file=/tmp/mpv.log", file});
    const QString log = readFile("/tmp/mpv.log");
    const auto timeOf = [&](const QString &text) {
        return QRegularExpression(R"(\[ *([\d.]+)\].*)" + text).match(log).captured(1).toDouble();
    };
    return 1000 * (timeOf("first video frame") - timeOf("Opening " + file));
}

} // namespace velmo::test
