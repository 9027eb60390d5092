/*
 * Compares dotted versions as lists of numbers from the left, so that 1.10 is newer than 1.9.
 */
#include "versionutils.h"

#include <QStringList>

#include <vector>

namespace velmo {
namespace {

std::vector<int> numbersOf(const QString &version)
{
    std::vector<int> numbers;
    for (const QString &part : version.split('.'))
        numbers.push_back(int(part.toUInt()));
    return numbers;
}

} // namespace

int VersionUtils::compare(const QString &first, const QString &second)
{
    const std::vector<int> left = numbersOf(first);
    const std::vector<int> right = numbersOf(second);
    // For 1.2 and 1.3 this is 0 - 1, hence -1.
    return int(left > right) - int(left < right);
}

} // namespace velmo
