#pragma once

/// Between ISO 639-2 codes ("eng"), ISO 639-1 codes ("en") and English language names. Any thread.

#include <QString>

namespace velmo {

/// The lowest count bytes of a packed code as letters, the most significant first, up to a zero byte.
QString codeToString(long code, int count);

/// Knows bibliographic and terminology codes ("ger", "deu"); empty for any other.
QString iso639_2toLanguage(const QString &code);

/// Goes by the language's name, so it is empty for those that the older list of two-letter codes names
/// otherwise, like "Deutsch".
QString iso639_2toiso639_1(const QString &code);

} // namespace velmo
