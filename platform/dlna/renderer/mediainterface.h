#pragma once

#include <bdlna/dmr.h>

#include <functional>
#include <memory>
#include <mutex>

namespace velmo::bdlna {

/// The renderer's transport: what controllers have asked for, and how far the application has got with it.
/// The commands come on the kit's thread, one after the other; any thread may read and update the state.
class MediaInterface {
public:
    struct Transport {
        BDlna_MediaState state = BDlna_MediaState_eNoMediaPresent;
        std::string uri;
        /// The whole DIDL-Lite document; empty for one above 64 KB.
        std::string metadata;
        bool isImage = false;
        /// Whether it has stopped because the medium can't be played.
        bool hasFailed = false;
    };

    /// Null for a stale handle.
    static std::shared_ptr<MediaInterface> of(BDlna_Mmi *handle);

    MediaInterface(BDlna_Mmi *handle, const BDlna_MmiSettings &settings);

    const BDlna_MmiSettings &settings() const { return m_settings; }
    Transport transport() const;
    void updateState(BDlna_MediaState state, bool hasFailed = false);

    // On the kit's thread. False where the state doesn't allow the command.

    void setUri(const std::string &uri, std::string metadata);
    bool play();
    bool pause();
    void stop();
    bool seek(int seconds);
    BDlna_MediaStatus status();
    /// Called on the kit's thread after the transport has changed.
    std::function<void()> changed;

private:
    bool isUnderWay() const;
    void announce();

    BDlna_Mmi *const m_handle;
    const BDlna_MmiSettings m_settings;
    mutable std::mutex m_mutex;
    Transport m_transport;
    /// The address has changed since the last start; on the kit's thread.
    bool m_hasNewUri = false;
};

} // namespace velmo::bdlna
