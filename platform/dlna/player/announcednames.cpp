#include "announcednames.h"

namespace velmo::bdlna {

std::string AnnouncedNames::dispensable(const std::string &newcomer, Time now,
                                        const std::function<bool(const std::string &name)> &isAnswering) const
{
    constexpr std::chrono::seconds timeToAnswer(10);
    std::map<std::string, int> counts;
    for (const auto &[name, announcement] : m_all)
        ++counts[announcement.address];

    std::string found;
    int most = 0;
    for (const auto &[name, announcement] : m_all) {
        const int count = counts[announcement.address];
        const bool hadItsTime = now - announcement.time >= timeToAnswer;
        if (count > most && (hadItsTime || count > counts[newcomer]) && !isAnswering(name)) {
            found = name;
            most = count;
        }
    }
    return found;
}

} // namespace velmo::bdlna
