#pragma once

#include <QByteArray>

#include <optional>

namespace velmo {

/// Finds where one JSON text ends and the next begins in a stream that has no other framing.
/// It looks at each byte once; whether a text is right is for the parser to say.
class JsonSplitter {
public:
    /// Ample for any request, and little enough that no text holds the interface up for long.
    static constexpr int maxTextBytes = 32 << 10;
    static constexpr int maxDepth = 10;

    void append(const QByteArray &bytes) { m_bytes += bytes; }

    /// The next whole object or array. When the bytes can't become one, or one beyond the limits, it is
    /// all that has arrived. Nothing while more is needed.
    std::optional<QByteArray> take();

    /// Whether an unfinished text is left after take() has answered nothing.
    bool isWaiting() const { return !m_bytes.isEmpty(); }
    /// Gives up waiting: answers the unfinished text.
    QByteArray takeAll() { return cut(m_bytes.size()); }

private:
    enum Verdict { Unfinished, Finished, Broken };

    Verdict scan(char byte);
    QByteArray cut(int size);

    QByteArray m_bytes;
    int m_scanned = 0;
    /// The closing brackets that are due, innermost last.
    QByteArray m_due;
    bool m_inString = false;
    bool m_escaped = false;
    bool m_valueMayStart = true;
};

} // namespace velmo
