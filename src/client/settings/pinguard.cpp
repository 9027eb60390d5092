#include "pinguard.h"

#include <basekit/fileutils.h>

#include <QFile>

namespace velmo {

namespace {

constexpr int freeTries = 5;
constexpr std::chrono::seconds firstWait(15);
/// All 10,000 PINs then take three months, while parents whose children have played with it needn't wait
/// long.
constexpr std::chrono::minutes longestWait(15);

} // namespace

PinGuard::PinGuard(const QString &userDirectory) : m_path(userDirectory + "/wrong_pins")
{
    if (QFile file(m_path); file.open(QIODevice::ReadOnly))
        m_wrongTries = qMax(0, file.read(8).toInt());
    startWaiting();
}

int PinGuard::secondsToWait() const
{
    return int((m_nextTry.remainingTime() + 999) / 1000);
}

bool PinGuard::admits(const QString &entered, const QString &pin)
{
    if (!m_nextTry.hasExpired())
        return false;
    // Written before the answer shows, so that pulling the plug gains nothing.
    m_wrongTries = entered == pin ? 0 : m_wrongTries + 1;
    if (m_wrongTries > 0)
        FileUtils::writeAtomically(m_path, QByteArray::number(m_wrongTries));
    else
        QFile::remove(m_path);
    startWaiting();
    return entered == pin;
}

void PinGuard::startWaiting()
{
    if (m_wrongTries >= freeTries)
        m_nextTry.setRemainingTime(
            qMin<std::chrono::seconds>(longestWait, firstWait * (1 << qMin(m_wrongTries - freeTries, 10))));
}

} // namespace velmo

#include "moc_pinguard.cpp"
