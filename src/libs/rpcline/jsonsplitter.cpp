#include "jsonsplitter.h"

#include <string_view>
#include <utility>

namespace velmo {
namespace {

bool isOneOf(char byte, std::string_view set)
{
    return set.find(byte) != set.npos;
}

} // namespace

std::optional<QByteArray> JsonSplitter::take()
{
    while (m_scanned < m_bytes.size()) {
        const Verdict verdict = scan(m_bytes.at(m_scanned++));
        if (verdict == Finished)
            return cut(m_scanned);
        if (verdict == Broken || m_scanned >= maxTextBytes)
            return takeAll();
    }
    if (m_due.isEmpty())
        takeAll(); // only white space
    return {};
}

JsonSplitter::Verdict JsonSplitter::scan(char byte)
{
    if (m_inString) {
        m_inString = m_escaped || byte != '"';
        m_escaped = !m_escaped && byte == '\\';
        return Unfinished;
    }
    if (isOneOf(byte, " \t\r\n"))
        return Unfinished;

    const bool inArray = m_due.endsWith(']');
    const bool valueMayStart =
        std::exchange(m_valueMayStart, byte == ':' || byte == '[' || (byte == ',' && inArray));
    if (byte == '{' || byte == '[') {
        m_due += byte == '{' ? '}' : ']';
        return valueMayStart && m_due.size() <= maxDepth ? Unfinished : Broken;
    }
    if (m_due.isEmpty())
        return Broken;
    if (byte == m_due.back()) {
        m_due.chop(1);
        return m_due.isEmpty() ? Finished : Unfinished;
    }
    m_inString = byte == '"';
    return isOneOf(byte, "\":,0123456789+-.Eaeflnrstu") ? Unfinished : Broken;
}

QByteArray JsonSplitter::cut(int size)
{
    const QByteArray bytes = m_bytes;
    *this = {};
    m_bytes = bytes.mid(size);
    return bytes.left(size);
}

} // namespace velmo
