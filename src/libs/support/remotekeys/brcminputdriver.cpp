/*
 * Offers one keyboard driver name to Qt and makes a new handler when asked for it in any case, or
 * returns null for other names.
 */
#include "brcminputdriver.h"

#include "brcminputhandler.h"

namespace velmo {

QStringList QBrcmInputKbdDriver::keys() const
{
    return {"BrcmInput"};
}

QWSKeyboardHandler *QBrcmInputKbdDriver::create(const QString &driver, const QString &)
{
    if (!keys().contains(driver, Qt::CaseInsensitive))
        return nullptr;
    qWarning("Create Brcm Input driver\n");
    return new QWSBrcmInputKeyboardHandler(driver);
}

} // namespace velmo

#include "moc_brcminputdriver.cpp"
