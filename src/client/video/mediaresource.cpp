/*
 * Compares resources over the left one's attributes, and stores or removes single ones so that an
 * attribute unset through set() leaves no entry behind.
 */
#include "mediaresource.h"

namespace velmo {

bool MediaResource::operator==(const MediaResource &other) const
{
    for (auto entry = m_values.begin(); entry != m_values.end(); ++entry) {
        if (entry.value() != other.m_values[entry.key()])
            return false;
    }
    return true;
}

void MediaResource::set(Key key, const QVariant &value, bool present)
{
    if (present)
        m_values.insert(key, value);
    else
        m_values.remove(key);
}

} // namespace velmo
