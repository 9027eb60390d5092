#include "subsfactory.h"

#include <basekit/logger.h>

#include <QUrl>

namespace velmo {

std::unique_ptr<SubsInput> SubsFactory::createSubsInput(const QUrl &url)
{
    if (url.isEmpty())
        logError() << "invalid url in media item";
    return nullptr;
}

std::unique_ptr<SubsCodec> SubsFactory::createSubtitlesCodec(const QUrl &url)
{
    logDebug() << "is livetv" << (url.scheme() == "livetv");
    if (url.isEmpty())
        logError() << "invalid url in media item";
    return nullptr;
}

} // namespace velmo
