/*
 * Holds the values as members behind one mutex: read() copies a value out, store() and change()
 * put one in and raise m_changed, and change() also emits the signal. save() does nothing while
 * that flag is down; otherwise it takes the properties as one map and leaves the writing to
 * m_writer, so the caller doesn't wait for the disk. File and object meet through Qt's properties:
 * a value is kept under the name in its Q_PROPERTY, and renaming that loses what was stored.
 */
#pragma once

#include "localsettingsfile.h"

#include <basekit/worker.h>

#include <QDateTime>
#include <QLocale>
#include <QObject>
#include <QVariantMap>

#include <mutex>

namespace velmo {

/// The settings of this one box, a property each, kept in "settings2.json". Owned by Application and living
/// on the GUI thread; getters, setters and save() may be called from any thread. No setter saves.
class LocalSettings : public QObject {
    Q_OBJECT
    // clang-format off
    Q_PROPERTY(FtuStates ftuInitialState READ ftuInitialState WRITE setFtuInitialState)
    Q_PROPERTY(int metaVersion READ metaVersion CONSTANT)
    Q_PROPERTY(QLocale::Country country READ country WRITE setCountry)
    Q_PROPERTY(QLocale::Language language READ language WRITE setLanguage)
    Q_PROPERTY(Resolution resolution READ resolution WRITE setResolution)
    Q_PROPERTY(QString userName READ userName WRITE setUserName)
    Q_PROPERTY(QString userPassword READ userPassword WRITE setUserPassword)
    Q_PROPERTY(QString wsUrl READ wsUrl WRITE setWsUrl)
    Q_PROPERTY(QString serverHost READ serverHost WRITE setServerHost)
    Q_PROPERTY(QString zuvadARServerHost READ zuvadARServerHost WRITE setZuvadARServerHost)
    Q_PROPERTY(bool zuvadAREnabled READ zuvadAREnabled WRITE setZuvadAREnabled)
    Q_PROPERTY(bool hardwareWatchdogEnabled READ hardwareWatchdogEnabled WRITE setHardwareWatchdogEnabled)
    Q_PROPERTY(QDateTime epgModified READ epgLastModified WRITE setEpgLastModified)
    Q_PROPERTY(QVariantMap shortcuts READ getShortcuts WRITE setShortcuts)
    Q_PROPERTY(QVariantMap networkConfig READ getNetworkConfig WRITE setNetworkConfig)
    Q_PROPERTY(QString edtaUuid READ getEdtaUuid WRITE setEdtaUuid)
    Q_PROPERTY(bool useNullscanner READ getUseNullscanner WRITE setUseNullscanner)
    Q_PROPERTY(bool enableLiveTVCC READ getEnableLiveTVCC
               WRITE setEnableLiveTVCC NOTIFY enableLiveTVCCChanged)
    Q_PROPERTY(int service608CC READ getService608CC WRITE setService608CC NOTIFY service608CCChanged)
    Q_PROPERTY(int service708CC READ getService708CC WRITE setService708CC NOTIFY service708CCChanged)
    Q_PROPERTY(QString textSizeCC READ getTextSizeCC WRITE setTextSizeCC NOTIFY textSizeCCChanged)
    Q_PROPERTY(QString textColorCC READ getTextColorCC WRITE setTextColorCC NOTIFY textColorCCChanged)
    Q_PROPERTY(QString backgroundColorCC READ getBackgroundColorCC
               WRITE setBackgroundColorCC NOTIFY backgroundColorCCChanged)
    Q_PROPERTY(QLocale::Language livetvAudioChannel READ getLivetvAudioChannel
               WRITE setLivetvAudioChannel NOTIFY livetvAudioChannelChanged)
    Q_PROPERTY(bool videoInfo READ videoInfo WRITE setVideoInfo NOTIFY videoInfoChanged)
    Q_PROPERTY(HDMI_COLOR_MODE_TYPE hdmiColorMode READ hdmiColorMode WRITE setHdmiColorMode)
    Q_PROPERTY(QString backgroundImage READ backgroundImage
               WRITE setBackgroundImage NOTIFY backgroundImageChanged)
    Q_PROPERTY(SOUND_EFFECTS_VOLUME_TYPE soundEffectsVolume READ soundEffectsVolume
               WRITE setSoundEffectsVolume)
    Q_PROPERTY(AUDIO_PORTS_TYPE audioPorts READ audioPorts WRITE setAudioPorts)
    Q_PROPERTY(HDMI_AUDIO_TYPE audioHdmiFormats READ audioHdmiFormats WRITE setAudioHdmiFormats)
    Q_PROPERTY(SPDIF_AUDIO_TYPE audioSpdifFormats READ audioSpdifFormats WRITE setAudioSpdifFormats)
    Q_PROPERTY(QString lastChannel READ getLastChannel WRITE setLastChannel)
    Q_PROPERTY(bool dlnaDiscover READ dlnaDiscover WRITE setDlnaDiscover)
    Q_PROPERTY(LOG_LEVEL_SETTINGS_TYPE logLevel READ logLevel WRITE setLogLevel)
    Q_PROPERTY(bool logZuvadAr READ logZuvadAr WRITE setLogZuvadAr NOTIFY logZuvadArChanged)
    // clang-format on

    using Self = LocalSettings;

public:
    enum Resolution : int { R720P_5997, R1080P_5997, R480P_5997 };
    // Lets Qt convert the enum from and to a number or name, which the load needs when it sets
    // properties from a map; the same holds for the other Q_ENUM lines below.
    Q_ENUM(Resolution)
    enum FtuStates : int {
        // The first step is also the initial value, so a box without a settings file begins here.
        LANGUAGE_SELECTION,
        RESOLUTION_CONFIGURATION,
        NETWORK_CONFIGURATION,
        ACCOUNT_CONFIGURATION,
        LIVETV_SETUP,
        DONE
    };
    Q_ENUM(FtuStates)
    enum LOG_LEVEL_SETTINGS_TYPE : int {
        LOG_LEVEL_SETTING_NONE,
        LOG_LEVEL_SETTING_INFO,
        LOG_LEVEL_SETTING_DEBUG
    };
    Q_ENUM(LOG_LEVEL_SETTINGS_TYPE)
    enum HDMI_COLOR_MODE_TYPE : int { HDMI_RGB_LOW, HDMI_RGB_HIGH, HDMI_RGB_YCBCR };
    Q_ENUM(HDMI_COLOR_MODE_TYPE)
    enum SOUND_EFFECTS_VOLUME_TYPE : int {
        SOUND_EFFECTS_OFF,
        SOUND_EFFECTS_LOW,
        SOUND_EFFECTS_MEDIUM,
        SOUND_EFFECTS_HIGH
    };
    Q_ENUM(SOUND_EFFECTS_VOLUME_TYPE)
    enum AUDIO_PORTS_TYPE : int { AUDIO_PORT_SPDIF = 1, AUDIO_PORT_HDMI = 2, AUDIO_PORT_ALL = 3 };
    // The ports are bits: 1 for SPDIF and 2 for HDMI make 3 for both, so a bit test such as
    // audioPorts() & AUDIO_PORT_HDMI answers for one port.
    Q_ENUM(AUDIO_PORTS_TYPE)
    enum HDMI_AUDIO_TYPE : int {
        // Powers of two, so formats can be joined: DD and DTS give 1 | 8 = 9. AUTO has no bit and
        // can't be found with a bit test, just by comparing with 0.
        HDMI_AUDIO_AUTO = 0,
        HDMI_AUDIO_DD = 1,
        HDMI_AUDIO_DDP = 2,
        HDMI_AUDIO_TRUEHD = 4,
        HDMI_AUDIO_DTS = 8,
        HDMI_AUDIO_DTSMA = 16
    };
    Q_ENUM(HDMI_AUDIO_TYPE)
    enum SPDIF_AUDIO_TYPE : int { SPDIF_AUDIO_PCM = 0, SPDIF_AUDIO_DD = 1, SPDDIF_AUDIO_DTS = 8 };
    Q_ENUM(SPDIF_AUDIO_TYPE)

    /// Reads the settings file of that folder.
    explicit LocalSettings(const QString &userDirectory, QObject *parent = nullptr);

    /// Does nothing once a file has been read.
    void load();
    /// Writes the present values on a thread of its own, if any has changed; saved() or saveFailed() follows.
    Q_INVOKABLE void save();
    /// Returns when every save asked for so far has ended: for the moment before a reboot.
    void waitForSave();
    /// Deletes the files; the values stay.
    void clear();

    /// The paths of the skin's background pictures.
    void setSkinDirectory(const QString &folder) { m_skinDirectory = folder; }
    // Looks into the folder anew on each call, so pictures added later appear. setSkinDirectory()
    // has to come first, as the path is built on its folder.
    Q_INVOKABLE QVariant getBackgrounds() const;

    // The two hosts read as the deployment's while they are empty.
    FtuStates ftuInitialState() const { return read(m_ftuInitialState); }
    // Has no setter, so a file can't change it.
    int metaVersion() const { return 1; }
    QLocale::Country country() const { return read(m_country); }
    QLocale::Language language() const { return read(m_language); }
    Resolution resolution() const { return read(m_resolution); }
    QString userName() const { return read(m_userName); }
    QString userPassword() const { return read(m_userPassword); }
    QString wsUrl() const { return read(m_wsUrl); }
    // The fallback is chosen at each call and leaves m_serverHost empty; setServerHost("") returns
    // to it.
    QString serverHost() const;
    // Falls back to the deployment's recordingHost, not its serverHost.
    QString zuvadARServerHost() const;
    bool zuvadAREnabled() const { return read(m_zuvadAREnabled); }
    bool hardwareWatchdogEnabled() const { return read(m_hardwareWatchdogEnabled); }
    // The property is called epgModified, and that is the name in the file, not the getter's.
    QDateTime epgLastModified() const { return read(m_epgModified); }
    // A copy: to change one shortcut, edit the copy and pass the whole map to setShortcuts().
    QVariantMap getShortcuts() const { return read(m_shortcuts); }
    QVariantMap getNetworkConfig() const { return read(m_networkConfig); }
    QString getEdtaUuid() const { return read(m_edtaUuid); }
    bool getUseNullscanner() const { return read(m_useNullscanner); }
    // Stays false: the member starts so, and the setter passes nothing else, even for a true in
    // the file.
    bool getEnableLiveTVCC() const { return read(m_enableLiveTVCC); }
    int getService608CC() const { return read(m_service608CC); }
    int getService708CC() const { return read(m_service708CC); }
    // The text "default" until something else is set; the same goes for the two colours below.
    QString getTextSizeCC() const { return read(m_textSizeCC); }
    QString getTextColorCC() const { return read(m_textColorCC); }
    QString getBackgroundColorCC() const { return read(m_backgroundColorCC); }
    QLocale::Language getLivetvAudioChannel() const { return read(m_livetvAudioChannel); }
    bool videoInfo() const { return read(m_videoInfo); }
    HDMI_COLOR_MODE_TYPE hdmiColorMode() const { return read(m_hdmiColorMode); }
    QString backgroundImage() const { return read(m_backgroundImage); }
    SOUND_EFFECTS_VOLUME_TYPE soundEffectsVolume() const { return read(m_soundEffectsVolume); }
    AUDIO_PORTS_TYPE audioPorts() const { return read(m_audioPorts); }
    HDMI_AUDIO_TYPE audioHdmiFormats() const { return read(m_audioHdmiFormats); }
    SPDIF_AUDIO_TYPE audioSpdifFormats() const { return read(m_audioSpdifFormats); }
    QString getLastChannel() const { return read(m_lastChannel); }
    bool dlnaDiscover() const { return read(m_dlnaDiscover); }
    LOG_LEVEL_SETTINGS_TYPE logLevel() const { return read(m_logLevel); }
    bool logZuvadAr() const { return read(m_logZuvadAr); }

    // These mark the settings as changed and emit their signal when the value differs.
    void setCountry(QLocale::Country to) { change(m_country, to, &Self::countryChanged); }
    // change() deduces one type from member and argument, so both must have the same type, here
    // QLocale::Language.
    void setLanguage(QLocale::Language to) { change(m_language, to, &Self::languageChanged); }
    void setResolution(Resolution to) { change(m_resolution, to, &Self::resolutionChanged); }
    void setUserName(const QString &to) { change(m_userName, to, &Self::userNameChanged); }
    void setUserPassword(const QString &to) { change(m_userPassword, to, &Self::userPasswordChanged); }
    void setWsUrl(const QString &to) { change(m_wsUrl, to, &Self::wsUrlChanged); }
    // Compares with the stored text, not with what serverHost() answers: naming the deployment's
    // host while the member is empty counts as a change and emits, though the getter gives the
    // same as before.
    void setServerHost(const QString &to) { change(m_serverHost, to, &Self::serverHostChanged); }
    void setZuvadARServerHost(const QString &to)
    {
        change(m_zuvadARServerHost, to, &Self::zuvadARServerHostChanged);
    }
    void setZuvadAREnabled(bool to) { change(m_zuvadAREnabled, to, &Self::zuvadAREnabledChanged); }
    void setHardwareWatchdogEnabled(bool to)
    {
        change(m_hardwareWatchdogEnabled, to, &Self::hardwareWatchdogEnabledChanged);
    }
    // QDateTime compares moments, so the same instant in another time zone is no change and isn't
    // stored.
    void setEpgLastModified(const QDateTime &to) { change(m_epgModified, to, &Self::epgLastModifiedChanged); }
    void setEdtaUuid(const QString &to) { change(m_edtaUuid, to, &Self::edtaUuidChanged); }
    void setService608CC(int to) { change(m_service608CC, to, &Self::service608CCChanged); }
    void setService708CC(int to) { change(m_service708CC, to, &Self::service708CCChanged); }
    void setTextSizeCC(const QString &to) { change(m_textSizeCC, to, &Self::textSizeCCChanged); }
    void setTextColorCC(const QString &to) { change(m_textColorCC, to, &Self::textColorCCChanged); }
    void setBackgroundColorCC(const QString &to)
    {
        change(m_backgroundColorCC, to, &Self::backgroundColorCCChanged);
    }
    void setLivetvAudioChannel(QLocale::Language to)
    {
        change(m_livetvAudioChannel, to, &Self::livetvAudioChannelChanged);
    }
    void setVideoInfo(bool to) { change(m_videoInfo, to, &Self::videoInfoChanged); }
    void setHdmiColorMode(HDMI_COLOR_MODE_TYPE to)
    {
        change(m_hdmiColorMode, to, &Self::hdmiColorModeChanged);
    }
    void setBackgroundImage(const QString &to)
    {
        change(m_backgroundImage, to, &Self::backgroundImageChanged);
    }
    void setSoundEffectsVolume(SOUND_EFFECTS_VOLUME_TYPE to)
    {
        change(m_soundEffectsVolume, to, &Self::soundEffectsVolumeChanged);
    }
    // To add HDMI to SPDIF pass AUDIO_PORT_ALL, since the value replaces the old one.
    void setAudioPorts(AUDIO_PORTS_TYPE to) { change(m_audioPorts, to, &Self::audioPortsChanged); }
    void setAudioHdmiFormats(HDMI_AUDIO_TYPE to)
    {
        change(m_audioHdmiFormats, to, &Self::audioHdmiFormatsChanged);
    }
    void setAudioSpdifFormats(SPDIF_AUDIO_TYPE to)
    {
        change(m_audioSpdifFormats, to, &Self::audioSpdifFormatsChanged);
    }
    void setDlnaDiscover(bool to) { change(m_dlnaDiscover, to, &Self::dlnaDiscoverChanged); }
    // Just keeps the level; a receiver of logLevelChanged() has to apply it.
    void setLogLevel(LOG_LEVEL_SETTINGS_TYPE to) { change(m_logLevel, to, &Self::logLevelChanged); }
    void setLogZuvadAr(bool to) { change(m_logZuvadAr, to, &Self::logZuvadArChanged); }

    // These always mark the settings as changed and have no signal.
    void setFtuInitialState(FtuStates to) { store(m_ftuInitialState, to); }
    // Maps are not compared, so passing the same one again still leads to a write at the next
    // save().
    void setShortcuts(const QVariantMap &to) { store(m_shortcuts, to); }
    void setNetworkConfig(const QVariantMap &to) { store(m_networkConfig, to); }
    void setLastChannel(const QString &to) { store(m_lastChannel, to); }

    /// Reaches the file only along with some other change.
    void setUseNullscanner(bool use);
    /// Turns the captions off, whatever is asked for.
    void setEnableLiveTVCC(bool enable);

signals:
    // Emitted on the GUI thread once the file is written; changes made meanwhile wait for the next
    // save().
    void saved();
    /// The next save() tries again.
    void saveFailed();
    // From here on the signals are emitted on the thread that called the setter, which need not be
    // the GUI thread.
    void countryChanged();
    void languageChanged();
    void resolutionChanged();
    void logLevelChanged();
    void logZuvadArChanged();
    void userNameChanged();
    void userPasswordChanged();
    void wsUrlChanged();
    void serverHostChanged();
    void zuvadARServerHostChanged();
    void epgLastModifiedChanged();
    void soundEffectsVolumeChanged();
    void backgroundImageChanged();
    void hdmiColorModeChanged();
    void audioPortsChanged();
    void audioHdmiFormatsChanged();
    void audioSpdifFormatsChanged();
    void dlnaDiscoverChanged();
    void edtaUuidChanged();
    void zuvadAREnabledChanged();
    void videoInfoChanged();
    void hardwareWatchdogEnabledChanged();
    void enableLiveTVCCChanged(bool enabled);
    void service708CCChanged(int service);
    void service608CCChanged(int service);
    void textSizeCCChanged(QString size);
    void textColorCCChanged(QString color);
    void backgroundColorCCChanged(QString color);
    void livetvAudioChannelChanged(QLocale::Language language);

private:
    // Returns by value, because a reference would be read after the lock is gone.
    template <typename T>
    T read(const T &member) const
    {
        const std::lock_guard lock(m_mutex);
        return member;
    }

    // Takes the lock itself although change() already holds it; the mutex is recursive, so both
    // ways in work.
    template <typename T>
    void store(T &member, const T &value)
    {
        const std::lock_guard lock(m_mutex);
        member = value;
        m_changed = true;
    }

    // Compares and stores under one lock, so no other thread's value can slip in between the two.
    // The same value again leaves flag and receivers alone.
    template <typename T, typename... Argument>
    void change(T &member, const T &value, void (Self::*signal)(Argument...))
    {
        {
            const std::lock_guard lock(m_mutex);
            if (member == value)
                return;
            store(member, value);
        }
        // Outside the lock, so a slow receiver doesn't block other threads. The pack expands to
        // the parameters the signal has: textSizeCCChanged() gets the new text, countryChanged()
        // nothing.
        emit(this->*signal)(Argument(value)...);
    }

    // Runs on the worker with a map of its own, so the settings may change during the write; a
    // failed write raises m_changed again.
    void asyncSave(const QVariantMap &values);
    // Back on the GUI thread, it turns the result into saved() or saveFailed().
    void onFutureStoreFinished(bool written);

    const LocalSettingsFile m_file;
    // Stays false while no file could be read, so load() may be tried again. Not under the mutex:
    // load() belongs to the GUI thread.
    bool m_loaded = false;

    /// Guards all below. Recursive, since save() holds it while it calls every getter.
    mutable std::recursive_mutex m_mutex;
    // Raised by store(), lowered when save() takes its copy, raised again when the write fails.
    bool m_changed = false;

    // These initial values are what a box without a file runs with, and what a key missing from
    // the file leaves in place.
    FtuStates m_ftuInitialState = LANGUAGE_SELECTION;
    QLocale::Country m_country = QLocale::UnitedStates;
    QLocale::Language m_language = QLocale::English;
    Resolution m_resolution = R720P_5997;
    QString m_userName;
    QString m_userPassword;
    QString m_wsUrl;
    QString m_serverHost;
    QString m_zuvadARServerHost;
    bool m_zuvadAREnabled = true;
    bool m_hardwareWatchdogEnabled = true;
    QDateTime m_epgModified;
    QVariantMap m_shortcuts;
    QVariantMap m_networkConfig;
    QString m_edtaUuid;
    bool m_useNullscanner = false;
    bool m_enableLiveTVCC = false;
    int m_service608CC = 0;
    int m_service708CC = 0;
    QString m_textSizeCC = "default";
    QString m_textColorCC = "default";
    QString m_backgroundColorCC = "default";
    QLocale::Language m_livetvAudioChannel = QLocale::English;
    bool m_videoInfo = false;
    HDMI_COLOR_MODE_TYPE m_hdmiColorMode = HDMI_RGB_LOW;
    QString m_backgroundImage;
    SOUND_EFFECTS_VOLUME_TYPE m_soundEffectsVolume = SOUND_EFFECTS_MEDIUM;
    AUDIO_PORTS_TYPE m_audioPorts = AUDIO_PORT_HDMI;
    HDMI_AUDIO_TYPE m_audioHdmiFormats = HDMI_AUDIO_AUTO;
    SPDIF_AUDIO_TYPE m_audioSpdifFormats = SPDIF_AUDIO_PCM;
    QString m_lastChannel;
    bool m_dlnaDiscover = false;
    LOG_LEVEL_SETTINGS_TYPE m_logLevel = LOG_LEVEL_SETTING_DEBUG;
    bool m_logZuvadAr = true;

    // No property, so it never reaches the file; it must be set again after each start.
    QString m_skinDirectory;
    // Declared last and thus destroyed first, while the file, the mutex and the flag that a
    // running save uses still exist.
    Worker m_writer{this};
};

} // namespace velmo
