#pragma once

/// What those who handle a finished HTTP reply have in common.

#include <QPointer>
#include <QString>

class QNetworkReply;
class QUrl;

namespace velmo {

namespace json {
class Value;
}

/// The longest chain of redirects that is followed.
constexpr int maxRedirects = 10;

/// Whether the scheme is http or https. Qt would also open local files.
bool isWebUrl(const QUrl &url);
/// The absolute address to which the reply redirects; empty when it doesn't.
QUrl redirectTarget(const QNetworkReply *reply);
/// 0 when no answer has come.
int httpStatus(const QNetworkReply *reply);
/// The reply's error text, which may quote its URL, fit for a log line.
QString maskedErrorString(const QNetworkReply *reply);
/// Ends and releases the reply, if there is one, without its owner hearing of it, and clears the pointer.
void abandonReply(QPointer<QNetworkReply> &reply, const QObject *owner);

/// Parses an answer of the application server. False, with a log line, when it is no JSON or holds "error".
bool parseServerAnswer(const QByteArray &answer, json::Value &root);

} // namespace velmo
