#pragma once

#include <QObject>

#include <atomic>

namespace velmo {

class SubsUnit;

/// A source of raw subtitle data. Owned by a SubsPlayer, whose thread reads it.
class SubsInput : public QObject {
    Q_OBJECT

public:
    virtual bool open(const QUrl &url) = 0;
    virtual void close() = 0;
    /// The bytes read, or -1.
    virtual int read(void *, uint) { return 0; }
    virtual SubsUnit *readUnit(int) { return nullptr; }
    /// Comes on another thread than read().
    virtual void setTrack(int track) { m_track = track; }
    /// Whether the data must go through a codec.
    virtual bool encoded() const { return m_encoded; }
    virtual void setEncoded(bool encoded) { m_encoded = encoded; }

signals:
    void dataReady();

protected:
    std::atomic<int> m_track = 0;
    bool m_encoded = false;
};

} // namespace velmo
