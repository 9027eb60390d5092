#pragma once

#include "mediaplayerbase.h"

namespace velmo {

/// A player without output: it takes an item and never loads it.
class PlayerNull : public MediaPlayerBase {
public:
    ~PlayerNull() override { shutDown(); }

    void stop() override {}
    void setPosition(quint64) override {}
    void setVolume(int) override {}
    void setMuted(bool) override {}
    void setPlaybackRate(float) override {}
    bool hasAudio() const override { return true; }
    bool hasVideo() const override { return true; }

protected:
    void onMediaChanged(const MediaItem &item) override
    {
        showItem(item);
        if (item.url().scheme() == "livetv")
            setMediaType(MediaType::LiveTv);
    }
};

} // namespace velmo
