/*
 * Translates Wi-Fi security types between the interface and the NetApp library, and turns the
 * records of a scan into the list that the interface shows. One table serves both directions,
 * because rowOf() can search either column. listAccessPoints() skips nameless records, logs the
 * rest, drops repeated networks and sorts what remains.
 */
#include "accesspoints.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

// No value occurs twice in a column, so a listed type survives the way there and back. AuthGuess
// has to stay first, where rowOf() finds its fallback.
constexpr struct Security {
    NetworkManager::WirelessAuthType type;
    NETAPP_WIFI_SECURITY netapp;
    const char *name;
} securities[] = {
    {NetworkManager::AuthGuess, NETAPP_WIFI_SECURITY_AUTO_DETECT, "auto"},
    {NetworkManager::AuthNone, NETAPP_WIFI_SECURITY_NONE, "none"},
    {NetworkManager::AuthWep, NETAPP_WIFI_SECURITY_WEP, "WEP"},
    {NetworkManager::AuthWpaPskAes, NETAPP_WIFI_SECURITY_WPA_PSK_AES, "WPA-PSK AES"},
    {NetworkManager::AuthWpaPskTkip, NETAPP_WIFI_SECURITY_WPA_PSK_TKIP, "WPA-PSK TKIP"},
    {NetworkManager::AuthWpa2PskAes, NETAPP_WIFI_SECURITY_WPA2_PSK_AES, "WPA2-PSK AES"},
    {NetworkManager::AuthWpa2PskTkip, NETAPP_WIFI_SECURITY_WPA2_PSK_TKIP, "WPA2-PSK TKIP"},
};

/// The first row also serves every unknown value.
template <typename Value>
const Security &rowOf(Value Security::*column, Value value, const char *complaint)
{
    for (const Security &row : securities) {
        if (row.*column == value)
            return row;
    }
    // printAccessPoint() passes null, since fromNetappSecurityType() reports the same unknown
    // value right afterwards.
    if (complaint)
        logError() << complaint << int(value);
    return securities[0];
}

void printAccessPoint(const NETAPP_WIFI_AP_INFO &point)
{
    QString letters;
    // Bit 0 stands for "a", bit 1 for "b", bit 2 for "g" and bit 3 for "n": modes 5, with bits 0
    // and 2 set, prints "ag".
    for (int bit = 0; bit < 4; ++bit) {
        if (point.modes & 1 << bit)
            letters += "abgn"[bit];
    }
    logDebug() << "SSID:" << QString::fromLatin1(point.ssid) << ",BSSID:" << point.bssid << "signal"
               << point.signalLevel << "mode" << point.modes;
    logDebug() << "mode" << letters << ",security" << rowOf(&Security::netapp, point.security, nullptr).name
               << ",is Ad Hoc" << point.adHoc << ",is WPS" << point.wps << ",channel" << point.channel
               << ",rate" << point.rate << ",noise" << point.noise;
}

} // namespace

NETAPP_WIFI_SECURITY toNetappSecurityType(NetworkManager::WirelessAuthType type)
{
    const NETAPP_WIFI_SECURITY security = rowOf(&Security::type, type, "unknow auth type").netapp;
    logInfo() << "from" << int(type) << "to" << int(security);
    return security;
}

NetworkManager::WirelessAuthType fromNetappSecurityType(NETAPP_WIFI_SECURITY security)
{
    const NetworkManager::WirelessAuthType type = rowOf(&Security::netapp, security, "unknow security").type;
    logInfo() << "from" << int(security) << "to" << int(type);
    return type;
}

QVariantList listAccessPoints(const NETAPP_WIFI_AP_INFO *records, uint32_t count)
{
    QVariantList list;
    // Name and security together identify a network, so an open and a WPA2 network of the same
    // name are both listed.
    QSet<QPair<QString, int>> listed;
    for (const NETAPP_WIFI_AP_INFO *record = records; record != records + count; ++record) {
        // Latin-1 makes one character of each byte, whatever the encoding, so connectToWireless()
        // can get the exact bytes back. A UTF-8 "é", the bytes C3 A9, is listed as two characters.
        const QString ssid = QString::fromLatin1(record->ssid);
        if (ssid.isEmpty()) {
            logDebug() << "no ssid, skipping";
            continue;
        }
        printAccessPoint(*record);
        const int security = fromNetappSecurityType(record->security);
        // The first record stays, even when a later one has a stronger signal.
        if (listed.contains({ssid, security})) {
            logDebug() << "found 2 ap's with same ssid" << ssid;
            continue;
        }
        listed.insert({ssid, security});
        // Scales the level in steps of 25: level 3 becomes 75.
        list << QVariantMap{
            {"ssid", ssid}, {"signalStrength", record->signalLevel * 25}, {"security", security}};
    }
    std::sort(list.begin(), list.end(), lessThanAccessPoints);
    return list;
}

bool lessThanAccessPoints(const QVariant &a, const QVariant &b)
{
    // The pair compares the strength first and the name only on a tie.
    const auto rank = [](const QVariantMap &point) {
        return std::pair(point["signalStrength"].toUInt(), point["ssid"].toString());
    };
    // The swapped operands give descending order: 100 "a", then 75 "b", then 75 "a". Equal points
    // give false both ways, as std::sort requires.
    return rank(b.toMap()) < rank(a.toMap());
}

} // namespace velmo
