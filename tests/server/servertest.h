#pragma once

#include <requests.h>
#include <television.h>

namespace velmo::test {

/// A part of the board's state as compact JSON, such as "[0,0,1280,720]".
inline QString board(const QString &path)
{
    return json::FastWriter().write(tv::state(path)).trimmed().remove('"');
}

/// The output holds these texts, one after the other.
inline testing::AssertionResult printedInOrder(Program &program, const QStringList &texts)
{
    const QString output = program.output();
    int position = 0;
    for (const QString &text : texts) {
        position = output.indexOf(text, position);
        if (position < 0)
            return testing::AssertionFailure() << "missing or too early: " << text.toStdString();
    }
    return testing::AssertionSuccess();
}

inline bool setResolution(const QByteArray &name)
{
    return tellServer("set_resolution", R"("resolution":")" + name + '"');
}

inline bool set3d(const QByteArray &mode)
{
    return tellServer("set_3d", R"("mode":")" + mode + '"');
}

} // namespace velmo::test
