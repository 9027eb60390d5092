#include "dlna.h"

#include <basekit/logger.h>

namespace velmo {

bool Dlna::start()
{
    m_started = true;
    return true;
}

void Dlna::stop()
{
    m_started = false;
}

QList<DlnaDevice> Dlna::devices() const
{
    return {};
}

QList<DlnaFileInfo> Dlna::browse(const QString &, const QString &)
{
    logError() << "invalid uuid";
    m_lastBrowseError = unknownServerError;
    return {};
}

void Dlna::fillFileInfo(const QString &, const QString &, LocalSource *, MediaItem &)
{
    logError() << "invalid uuid";
}

} // namespace velmo
