/*
 * Wraps a shell script in a BOX_TOOL command line; the script stays a single argument, so its
 * blanks need no quoting.
 */
#include "box.h"

namespace velmo::test {

QStringList Box::command(const QString &script, const QStringList &options) const
{
    return QStringList{BOX_TOOL, "--tree", BOX_TREE, "--state", m_state.path()} + options +
           QStringList{"sh", "-c", script};
}

QStringList Box::statelessCommand(const QString &script)
{
    return {BOX_TOOL, "--tree", BOX_TREE, "sh", "-c", script};
}

} // namespace velmo::test
