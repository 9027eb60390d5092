/*
 * Keeps one table that gives a setting its key, type, default and change signal, and runs reading,
 * writing and announcing through it. A setter just hands its value to the base class; after a good
 * save or a load, a pass over the rows compares the present values with those last seen. A row
 * that differs is logged, remembered and then announced, in this order, and settingsChanged()
 * closes a pass in which something differed.
 */
#include "devicesettings.h"

#include <basekit/logger.h>

namespace velmo {
namespace {

/// Whether two lists hold the same records, in any order.
bool compare(const QVariantList &a, const QVariantList &b)
{
    // [A, B] and [B, A] hold the same records; the plain comparison goes first to spare equal
    // lists the search.
    const auto inB = [&](const QVariant &record) { return b.contains(record); };
    return a == b || (a.size() == b.size() && std::all_of(a.begin(), a.end(), inB));
}

/// A value as the logger shows one of its type.
QByteArray shown(const QVariant &value)
{
    const QByteArray text = value.toString().toUtf8();
    return value.userType() == QMetaType::QString ? '"' + text + '"' : text;
}

} // namespace

// One setting. get() and set() work with the key, and the type is what a value is converted to
// before it is compared with the last one.
struct DeviceSettings::Row {
    const char *key;
    QMetaType::Type type;
    QVariant defaultValue;
    void (DeviceSettings::*changed)();
    const char *label;
};

const DeviceSettings::Row &DeviceSettings::row(Setting setting)
{
    using Self = DeviceSettings;
    constexpr auto text = QMetaType::QString, flag = QMetaType::Bool, number = QMetaType::Int,
                   list = QMetaType::QVariantList;
    // The enum value is the index, so a row must stand where its name stands in Setting: Country
    // is 3 and finds the fourth row. The first caller builds the table while C++ makes other
    // threads wait.
    static const Row rows[] = {
        {"manual_name", text, {}, &Self::deviceNameChanged, "deviceName"},
        {"livetv.modulation", text, {}, &Self::modulationChanged, "modulation"},
        {"channels", list, {}, &Self::channelsListChanged, "channels array"},
        {"location.country", text, {}, &Self::countryChanged, "country"},
        {"location.postal_code", text, {}, &Self::postalCodeChanged, "postal code"},
        {"weather.metric", flag, true, &Self::weatherMetricChanged, "weather metric"},
        {"client_data.screensaver.source", number, 0, &Self::screenSaverSourceChanged, "screen saver source"},
        {"time.time_24", flag, true, &Self::time24Changed, "time24"},
        {"livetv.headend_id", text, {}, &Self::headendIdChanged, "headend id"},
        {"livetv.tv_provider", text, {}, &Self::providerChanged, "provider"},
        {"livetv.share_watch", flag, false, &Self::liveTvShareWatchChanged, "tv share watch"},
        {"client_data.show_like", flag, true, &Self::liveTvShowLikeChanged, "tv show like"},
        {"client_data.screensaver.idle_time", number, 10, &Self::screenSaverIdleTimeChanged,
         "screen saver idle time"},
        {"accept_beta", flag, false, &Self::acceptBetaChanged, "accept beta"},
        {"livetv.closed_captions", flag, false, &Self::closedCaptionsChanged, "closed captions"},
        {"client_data.screensaver.sleep_time", number, 30, &Self::screenSaverSleepTimeChanged,
         "screen saver sleep time"},
        {"parental.lock_code", text, {}, &Self::adultContentCodeChanged, "adult content code"},
        {"parental.hide_content", flag, true, &Self::adultContentHideChanged, "adult content hide"},
        {"time.timezone", text, "America/New_York", &Self::timezoneChanged, "timezone"},
        {"client_data.stretch_video", flag, true, &Self::stretchVideoChanged, "stretchVideo"},
        {"client_data.editChannelsType", text, "Major", &Self::editChannelsTypeChanged, "editChannelsType"},
        {"client_data.edta_uuid", text, "", &Self::edtaDeviceUuidChanged, "edtaDeviceUuid"},
        {"client_data.parental.tvguidelines", text, "", &Self::parentalTVGuidelinesChanged,
         "parental controls TV guidelines"},
        {"client_data.parental.tvmpaa", text, "", &Self::parentalTVMPAAChanged, "parental controls TV MPAA"},
    };
    // Stops the build when a row is missing or left over; the order has to be checked by eye.
    static_assert(std::size(rows) == SettingCount);
    return rows[setting];
}

DeviceSettings::DeviceSettings(const QString &userDirectory, const QString &serverHost, QObject *parent)
    : ServerStoredSettings(userDirectory + "/devicesettings.json", parent),
      m_endpoint("http://" + serverHost + "/api/v2/device/current")
{
    // A successful save runs the same pass as a load, which is how a setter's change gets its
    // signal. A failed one leaves the change unannounced until a later pass.
    connect(this, &DeviceSettings::settingsSaved, this, [this](bool ok) {
        if (ok)
            onLoadComplete(QNetworkReply::NoError);
    });
}

QVariant DeviceSettings::read(Setting setting) const
{
    return get(row(setting).key, row(setting).defaultValue);
}

bool DeviceSettings::write(Setting setting, const QVariant &value)
{
    return set(row(setting).key, value);
}

QStringList DeviceSettings::secretKeys() const
{
    return {row(AdultContentCode).key};
}

void DeviceSettings::onLoadComplete(QNetworkReply::NetworkError)
{
    // The error is ignored, because values from before may still be held after a failed load.
    // Without values, announcing the defaults would use up the first pass.
    if (!loaded())
        return;
    bool changed = false;
    // With |= reconcile() runs for each row; || would skip the rows after the first change.
    for (int setting = 0; setting < SettingCount; ++setting)
        changed |= reconcile(Setting(setting));
    if (changed)
        emit settingsChanged();
}

/// Announces the setting if it differs from what was last seen. A receiver may start another pass.
bool DeviceSettings::reconcile(Setting setting)
{
    // AdultContentCode comes earlier in the enum, so the first pass has already filled its last
    // seen value when the hide flag is derived from it: a code of "1234" sets the flag, an empty
    // one clears it.
    QVariant &lastSeen = m_lastSeen[setting];
    // Every start locks adult content again.
    if (setting == AdultContentHide && !lastSeen.isValid())
        setAdultContentHide(!m_lastSeen[AdultContentCode].toString().isEmpty());

    QVariant value = read(setting);
    // Brings "10" and 10 to the same form, so they don't count as a change. What can't be
    // converted becomes the type's empty value, such as 0 or false, which is valid and so marks
    // the setting as seen.
    if (!value.convert(row(setting).type))
        value = QVariant(row(setting).type, nullptr);
    if (lastSeen.isValid() &&
        (setting == Channels ? compare(value.toList(), lastSeen.toList()) : value == lastSeen))
        return false;

    // Must come before the assignment, since logChange() takes the old value from m_lastSeen.
    logChange(setting, value);
    // Must come before the signal: a receiver that starts another pass then finds this setting
    // unchanged and doesn't announce it again.
    lastSeen = value;
    emit(this->*row(setting).changed)();
    return true;
}

void DeviceSettings::logChange(Setting setting, const QVariant &value) const
{
    const char *label = row(setting).label;
    const QVariant &old = m_lastSeen[setting];
    if (setting == Channels) {
        const int size = value.toList().size(), oldSize = old.toList().size();
        // The empty list is still taken over; the warning just marks it in the log.
        if (size == 0 && oldSize > 0)
            logWarning() << "invalid channel array received!!!!";
        logInfo() << label << (old.isValid() ? "changed," : "initialized,") << "new array size" << size
                  << "old array size" << oldSize;
    } else if (setting == AdultContentCode) {
        logInfo() << label << (old.isValid() ? "changed" : "initialized");
    } else if (old.isValid()) {
        logInfo() << label << "changed from" << shown(old).constData() << "to" << shown(value).constData();
    } else {
        logInfo() << label << (setting == Time24 ? "initialzed to" : "initialized to")
                  << shown(value).constData();
    }
}

int DeviceSettings::readChannelsMajorCount() const
{
    const json::Value records(channels());
    if (!records.isArray()) {
        logError() << "channels is not an array";
        return 0;
    }
    // The flags add 1 or 0, so true, false, true give 2.
    int count = 0;
    for (unsigned i = 0; i < records.size(); ++i)
        count += records.get(i).get("details").get("is_major").asBool();
    return count;
}

bool DeviceSettings::setVirtualChannelIsFiltered(const QString &virtualChannelId, bool isFiltered)
{
    logInfo() << "set virtual channel" << virtualChannelId << "is filtered to" << isFiltered;
    return editRecord(row(Channels).key, "virtual_channel_id", virtualChannelId, [&](json::Value record) {
        logInfo() << "found channel";
        record.set("is_filtered", isFiltered);
    });
}

bool DeviceSettings::setVirtualChannelProgram(const QString &virtualChannelId, uint program)
{
    // The number goes in as text: program 3 is stored as "3".
    return editRecord(row(Channels).key, "virtual_channel_id", virtualChannelId,
                      [&](json::Value record) { record.set("program_id", QString::number(program)); });
}

} // namespace velmo

#include "moc_devicesettings.cpp"
