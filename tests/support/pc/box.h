#pragma once

#include <support/program.h>

#include <QDir>
#include <QTemporaryDir>

namespace velmo::test {

/// A box with a fresh state folder, seen from the PC; for tests that are declared ON_PC.
class Box {
public:
    /// The command line that runs a shell script in this box, starting it or joining it.
    QStringList command(const QString &script, const QStringList &options = {}) const;
    /// The same for a box without a state folder.
    static QStringList statelessCommand(const QString &script);

    Outcome run(const QString &script) const { return test::run(command(script)); }
    Outcome runOnPhone(const QString &script) const { return test::run(command(script, {"--phone"})); }

    /// Where the PC finds one of the box's files.
    QString path(const QString &pathInBox) const { return m_state.path() + pathInBox; }

private:
    /// With a blank, as the path of a checkout may have.
    QTemporaryDir m_state{QDir::tempPath() + "/box state"};
};

} // namespace velmo::test
