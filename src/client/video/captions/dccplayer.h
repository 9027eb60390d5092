#pragma once

#include <captions/dcc.h>
#include <nexus/bkni.h>
#include <nexus/surfaceclient.h>

#include <QThread>
#include <QTimer>

#include <array>
#include <mutex>

namespace velmo {

class LocalSettings;

/// Shows the closed captions of what the video decoder plays, on the compositor's second plane: CEA-608,
/// until the stream turns out to have CEA-708. There is at most one, and the program makes none. start() and
/// stop() belong to the GUI thread; in between it works on a thread of its own.
class DCCPlayer : public QObject {
    Q_OBJECT

public:
    explicit DCCPlayer(LocalSettings &settings);
    ~DCCPlayer() override;

    /// After a failure, which is only logged, it is stopped and holds nothing.
    void start();
    void stop();
    /// Empties the screen and opens the engine anew.
    void reset();
    /// What the engine has drawn last.
    QString text() const;

signals:
    /// Whoever shows another channel emits it: the old one's captions go.
    void channelChanged();
    void newUserDataSignal();

private:
    struct CcEntry {
        uint16_t ccType;
        bool invalid;
        uint8_t data1, data2;
    };

    static void userdata(void *context, int);
    bool openVideoData();
    bool closeVideoData();
    void onNewUserData();
    int readUserData(uint8_t *destination, unsigned capacity);
    unsigned readClosedCaption(const uint8_t *data, unsigned length);
    void decode(const uint8_t *data, unsigned length);
    void process(const uint8_t *triplets, unsigned count);
    void refreshDCC();
    bool openDCCEngine();
    void closeDCCEngine();
    void onChannelChanged();
    void onServiceLiveTVCCChanged(int service);

    // In dccrendering.cpp.
    bool initDCC();
    void closeDCC();
    void loadFonts();
    static void updateCallback(NEXUS_Surface *surface, NEXUS_Rect *rect);
    void surfaceUpdate(NEXUS_Surface *surface);
    void onEnbaleLiveTVCCChanged(bool enable);
    void onTextSizeCCChanged(const QString &size);
    void onTextColorCCChanged(const QString &textColor);
    void onBackgroundColorCCChanged(const QString &backgroundColor);
    void setColor(int &color, const QString &name, const char *complaint);
    void setDCCProperties();

    /// The window library's callback has no context.
    static inline DCCPlayer *s_player = nullptr;

    LocalSettings &m_settings;
    bool m_started = false;
    QThread m_thread;
    /// Lives on that thread while the player is started, and is the receiver of all its connections.
    QTimer *m_refreshTimer = nullptr;

    /// Guards all below. Reading captions can reset the engine, and opening that sets the appearance.
    mutable std::recursive_mutex m_mutex;
    std::array<CcEntry, 128> m_ccEntries{};
    BKNI_EventHandle m_flipEvent = nullptr;
    NEXUS_SurfaceClientHandle m_surfaceClient = nullptr;
    B_Dcc_Handle m_dccEngine = nullptr;
    BDCC_WINLIB_Handle m_winlib = nullptr;
    bwin_engine_t m_bwinEngine = nullptr;
    NEXUS_Graphics2DHandle m_graphics = nullptr;
    NEXUS_SurfaceHandle m_surface1 = nullptr;
    NEXUS_SurfaceHandle m_surface2 = nullptr;
    B_Dcc_Type m_dccType = B_Dcc_Type_e608;
    /// 3 and -1 leave them to the broadcast.
    int m_textSize = 3;
    int m_textColor = -1;
    int m_backgroundColor = -1;
    bool m_enabled = false;
};

} // namespace velmo
