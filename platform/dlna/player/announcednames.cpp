/*
 * Picks the name that gives way to a newcomer, preferring addresses that hold many names, and
 * tells which names have waited long enough.
 */
#include "announcednames.h"

namespace velmo::bdlna {

bool AnnouncedNames::hadItsTime(const std::string &name, Time now) const
{
    constexpr std::chrono::seconds timeToAnswer(10);
    const auto found = m_all.find(name);
    return found != m_all.end() && now - found->second.time >= timeToAnswer;
}

std::string AnnouncedNames::dispensable(const std::string &newcomer, Time now,
                                        const std::function<bool(const std::string &name)> &isAnswering) const
{
    std::map<std::string, int> counts;
    for (const auto &[name, announcement] : m_all)
        ++counts[announcement.address];

    std::string found;
    int most = 0;
    for (const auto &[name, announcement] : m_all) {
        const int count = counts[announcement.address];
        // If the newcomer's address holds 3 names and another holds 5, a silent name of the other
        // may go at once; where 3 or fewer are held, it must be ten seconds old.
        if (count > most && (hadItsTime(name, now) || count > counts[newcomer]) && !isAnswering(name)) {
            found = name;
            most = count;
        }
    }
    return found;
}

} // namespace velmo::bdlna
