/*
 * Offers typed getters and setters that turn their enum value into a table row and go through
 * read() or write(). The signals don't come from the setters: reconcile() compares the present
 * value with m_lastSeen after a save or load and emits on a difference, so between a write and its
 * save a getter and the last signal may disagree. m_lastSeen has no lock and belongs to the GUI
 * thread. A new setting needs an enum entry, a table row at the same position, a signal and its
 * accessors.
 */
#pragma once

#include "serverstoredsettings.h"

#include <array>

namespace velmo {

/// The box's name, place, clock, screen saver, channel list and parental limits, kept in
/// "devicesettings.json". A write emits nothing: the change signals follow the next successful save or load,
/// and the first load emits them all. Owned by Application, on the GUI thread; getters and setters may be
/// called from any thread.
class DeviceSettings : public ServerStoredSettings {
    Q_OBJECT
    // clang-format off
    Q_PROPERTY(QString deviceName READ deviceName WRITE setDeviceName)
    Q_PROPERTY(QVariantList channelsList READ channelsList)
    Q_PROPERTY(int channelsCount READ channelsCount)
    Q_PROPERTY(int channelsMajorCount READ readChannelsMajorCount)
    Q_PROPERTY(QString country READ country WRITE setCountry)
    Q_PROPERTY(QString postalCode READ postalCode WRITE setPostalCode)
    Q_PROPERTY(bool weatherMetric READ weatherMetric WRITE setWeatherMetric)
    Q_PROPERTY(QVariant channels READ channels WRITE setChannels)
    Q_PROPERTY(ScreenSaverSourceType screenSaverSource READ screenSaverSource WRITE setScreenSaverSource)
    Q_PROPERTY(bool time24 READ time24 WRITE setTime24 NOTIFY time24Changed)
    Q_PROPERTY(QString modulation READ modulation WRITE setLiveTVModulation NOTIFY modulationChanged)
    Q_PROPERTY(QString provider READ provider WRITE setProvider NOTIFY providerChanged)
    Q_PROPERTY(bool liveTvShareWatch READ liveTvShareWatch WRITE setLiveTvShareWatch)
    Q_PROPERTY(bool liveTvShowLike READ liveTvShowLike WRITE setLiveTvShowLike NOTIFY liveTvShowLikeChanged)
    Q_PROPERTY(int screenSaverIdleTime READ screenSaverIdleTime WRITE setScreenSaverIdleTime)
    Q_PROPERTY(bool acceptBeta READ acceptBeta WRITE setAcceptBeta)
    Q_PROPERTY(bool closedCaptions READ closedCaptions WRITE setClosedCaptions)
    Q_PROPERTY(int screenSaverSleepTime READ screenSaverSleepTime WRITE setScreenSaverSleepTime)
    Q_PROPERTY(QString timezone READ timezone WRITE setTimezone)
    Q_PROPERTY(QString edtaDeviceUuid READ readEdtaDeviceUuid WRITE setEdtaDeviceUuid)
    Q_PROPERTY(QString adultContentCode READ adultContentCode WRITE setAdultContentCode)
    Q_PROPERTY(bool adultContentHide READ adultContentHide
               WRITE setAdultContentHide NOTIFY adultContentHideChanged)
    Q_PROPERTY(QString parentalTVGuidelines READ parentalTVGuidelines WRITE setParentalTVGuidelines)
    Q_PROPERTY(QString parentalTVMPAA READ parentalTVMPAA WRITE setParentalTVMPAA)
    Q_PROPERTY(bool stretchVideo READ stretchVideo WRITE setStretchVideo)
    Q_PROPERTY(QString editChannelsType READ editChannelsType
               WRITE setEditChannelsType NOTIFY editChannelsTypeChanged)
    Q_PROPERTY(QString headendId READ headendId WRITE setHeadendId NOTIFY headendIdChanged)
    // clang-format on

public:
    // The number itself is what is stored, so new sources belong at the end and the present ones
    // keep their place. The first is 0, the table's default too.
    enum ScreenSaverSourceType : int {
        ScreenSaverSourceTypeDefault,
        ScreenSaverSourceTypeFacebook,
        ScreenSaverSourceTypeInstagram,
        ScreenSaverSourceTypeFlickr,
        ScreenSaverSourceTypeFlyingToasters
    };
    // Makes the enum known to Qt's meta-object system, so the property can be set from a number or
    // a name.
    Q_ENUM(ScreenSaverSourceType)
    enum RatingTypes { RatingTypeTV, RatingTypeMPAA };

    DeviceSettings(const QString &userDirectory, const QString &serverHost, QObject *parent = nullptr);

    QString endpoint() const override { return m_endpoint; }
    QString type() const override { return QStringLiteral("device settings"); }

    // Before the first load these answer "", false or 0 instead of their defaults.
    QString deviceName() const { return read(DeviceName).toString(); }
    QString country() const { return read(Country).toString(); }
    QString postalCode() const { return read(PostalCode).toString(); }
    bool weatherMetric() const { return read(WeatherMetric).toBool(); }
    // Not converted to a list, so that readChannelsMajorCount() can tell something that is no
    // array from an empty list; channelsList() gives an empty list for both.
    QVariant channels() const { return read(Channels); }
    ScreenSaverSourceType screenSaverSource() const
    {
        // A number beyond the last source passes through as a value without a name.
        return ScreenSaverSourceType(read(ScreenSaverSource).toInt());
    }
    bool time24() const { return read(Time24).toBool(); }
    QString modulation() const { return read(Modulation).toString(); }
    QString provider() const { return read(Provider).toString(); }
    bool liveTvShareWatch() const { return read(LiveTvShareWatch).toBool(); }
    bool liveTvShowLike() const { return read(LiveTvShowLike).toBool(); }
    int screenSaverIdleTime() const { return read(ScreenSaverIdleTime).toInt(); }
    bool acceptBeta() const { return read(AcceptBeta).toBool(); }
    bool closedCaptions() const { return read(ClosedCaptions).toBool(); }
    int screenSaverSleepTime() const { return read(ScreenSaverSleepTime).toInt(); }
    QString timezone() const { return read(Timezone).toString(); }
    QString readEdtaDeviceUuid() const { return read(EdtaDeviceUuid).toString(); }
    QString adultContentCode() const { return read(AdultContentCode).toString(); }
    bool adultContentHide() const { return read(AdultContentHide).toBool(); }
    QString parentalTVGuidelines() const { return read(ParentalTVGuidelines).toString(); }
    QString parentalTVMPAA() const { return read(ParentalTVMPAA).toString(); }
    bool stretchVideo() const { return read(StretchVideo).toBool(); }
    QString editChannelsType() const { return read(EditChannelsType).toString(); }
    QString headendId() const { return read(HeadendId).toString(); }

    // False before the first load.
    bool setDeviceName(const QString &to) { return write(DeviceName, to); }
    bool setCountry(const QString &to) { return write(Country, to); }
    bool setPostalCode(const QString &to) { return write(PostalCode, to); }
    bool setWeatherMetric(bool to) { return write(WeatherMetric, to); }
    // The same channels in another order are written but don't emit channelsListChanged().
    bool setChannels(const QVariant &to) { return write(Channels, to); }
    // Goes in as a plain int, the type the table gives and reconcile() compares.
    bool setScreenSaverSource(ScreenSaverSourceType to) { return write(ScreenSaverSource, int(to)); }
    bool setTime24(bool to) { return write(Time24, to); }
    bool setLiveTVModulation(const QString &to) { return write(Modulation, to); }
    bool setProvider(const QString &to) { return write(Provider, to); }
    bool setLiveTvShareWatch(bool to) { return write(LiveTvShareWatch, to); }
    bool setLiveTvShowLike(bool to) { return write(LiveTvShowLike, to); }
    bool setScreenSaverIdleTime(int to) { return write(ScreenSaverIdleTime, to); }
    bool setAcceptBeta(bool to) { return write(AcceptBeta, to); }
    bool setClosedCaptions(bool to) { return write(ClosedCaptions, to); }
    bool setScreenSaverSleepTime(int to) { return write(ScreenSaverSleepTime, to); }
    bool setTimezone(const QString &to) { return write(Timezone, to); }
    bool setEdtaDeviceUuid(const QString &to) { return write(EdtaDeviceUuid, to); }
    // A new code hides nothing by itself: the flag follows from the code just once, in the first
    // pass after a start.
    bool setAdultContentCode(const QString &to) { return write(AdultContentCode, to); }
    // Holds until the next start, whose first pass sets the flag by whether a code exists.
    bool setAdultContentHide(bool to) { return write(AdultContentHide, to); }
    bool setParentalTVGuidelines(const QString &to) { return write(ParentalTVGuidelines, to); }
    bool setParentalTVMPAA(const QString &to) { return write(ParentalTVMPAA, to); }
    bool setStretchVideo(bool to) { return write(StretchVideo, to); }
    bool setEditChannelsType(const QString &to) { return write(EditChannelsType, to); }
    bool setHeadendId(const QString &to) { return write(HeadendId, to); }

    QVariantList channelsList() const { return channels().toList(); }
    // Hidden channels count as well, since is_filtered isn't looked at.
    int channelsCount() const { return channelsList().size(); }
    // Walks the whole list on each call and counts the records whose details have is_major set; 0
    // and an error in the log when channels isn't an array.
    int readChannelsMajorCount() const;
    /// Hides or shows the first channel with that id; false when there is none.
    Q_INVOKABLE bool setVirtualChannelIsFiltered(const QString &virtualChannelId, bool isFiltered);
    /// Gives the first channel with that id another programme of its station; false when there is none.
    bool setVirtualChannelProgram(const QString &virtualChannelId, uint program);

    /// Whether the limits last saved or loaded allow a programme. The ratings must be cleaned; the stream's
    /// goes before the guide's. GUI thread only.
    Q_INVOKABLE bool isRatingGranted(const QString &ratingStream, const QString &ratingEPG) const;
    /// The rating and its content descriptors as a list with commas: "TVY7-FV" gives "TV-Y7,FV".
    Q_INVOKABLE static QString cleanRating(const QString &rating);
    /// Higher is more adult; 0 when the text names no rating of that scale.
    static unsigned ratingStringToNumber(const QString &rating, RatingTypes type);

signals:
    // The signals carry no value; a receiver calls the getter. It may also write a setting, since
    // that doesn't emit within the setter.
    void deviceNameChanged();
    void time24Changed();
    void channelsListChanged();
    void countryChanged();
    void postalCodeChanged();
    void weatherMetricChanged();
    void screenSaverSourceChanged();
    void modulationChanged();
    void headendIdChanged();
    void providerChanged();
    void liveTvShareWatchChanged();
    void liveTvShowLikeChanged();
    void screenSaverIdleTimeChanged();
    void acceptBetaChanged();
    void closedCaptionsChanged();
    void screenSaverSleepTimeChanged();
    void timezoneChanged();
    void stretchVideoChanged();
    void editChannelsTypeChanged();
    void edtaDeviceUuidChanged();
    void adultContentCodeChanged();
    // In the first pass this follows adultContentCodeChanged(), so a receiver finds the code
    // already announced.
    void adultContentHideChanged();
    void parentalTVGuidelinesChanged();
    void parentalTVMPAAChanged();

private:
    /// The rows of the table, in the order in which their signals are emitted.
    enum Setting {
        // Starts at 0, because the values index both the table and m_lastSeen.
        DeviceName,
        Modulation,
        // Compared without regard to order and logged by size instead of content.
        Channels,
        Country,
        PostalCode,
        WeatherMetric,
        ScreenSaverSource,
        Time24,
        HeadendId,
        Provider,
        LiveTvShareWatch,
        LiveTvShowLike,
        ScreenSaverIdleTime,
        AcceptBeta,
        ClosedCaptions,
        ScreenSaverSleepTime,
        // Must stay before AdultContentHide, which is derived from the code seen earlier in the
        // same pass.
        AdultContentCode,
        AdultContentHide,
        Timezone,
        StretchVideo,
        EditChannelsType,
        EdtaDeviceUuid,
        ParentalTVGuidelines,
        ParentalTVMPAA,
        // Not a setting but their number, 24: the length of m_lastSeen, the end of the loop over
        // the settings and the check on the table. Keep it last.
        SettingCount
    };
    // Defined in the .cpp file, so changes to the table's columns don't touch the users of this
    // header.
    struct Row;
    // SettingCount has no row and must not be passed.
    static const Row &row(Setting setting);

    // Gives the value unconverted; the getters' toBool(), toInt() and toString() do the rest, so
    // an invalid value reads as false, 0 or "".
    QVariant read(Setting setting) const;
    // Leaves m_lastSeen alone, which is how the next pass notices the difference.
    bool write(Setting setting, const QVariant &value);

    // Keys, not values; logChange() withholds the same setting's value.
    QStringList secretKeys() const override;
    // Also called by the constructor's connection after a good save.
    void onLoadComplete(QNetworkReply::NetworkError) override;
    // True when a signal went out; the pass gathers these answers for settingsChanged().
    bool reconcile(Setting setting);
    void logChange(Setting setting, const QVariant &value) const;

    const QString m_endpoint;
    /// Invalid until the setting has been seen once.
    std::array<QVariant, SettingCount> m_lastSeen;
};

} // namespace velmo
