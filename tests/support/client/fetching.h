#pragma once

#include "clienttest.h"
#include "maker/servercomm.h"

#include <QNetworkReply>

namespace velmo::test {

/// The last reply of a chain of redirects, once it has finished. It belongs to its manager.
inline QNetworkReply *answerTo(QNetworkReply *reply)
{
    EXPECT_TRUE(waitUntil([&] { return reply->isFinished(); }));
    QNetworkReply *next = ServerComm::handleGetRedirect(reply);
    return next ? answerTo(next) : reply;
}

inline QNetworkReply *fetch(const QString &url, bool saveToCache = false)
{
    return answerTo(client().serverCommAgent()->get(url, saveToCache));
}

} // namespace velmo::test
