#pragma once

#include <QObject>

#include <atomic>

namespace velmo {

class SubsUnit;

/// Turns raw subtitle data into units. Owned by a SubsPlayer, whose thread feeds it.
class SubsCodec : public QObject {
    Q_OBJECT

public:
    virtual bool open() = 0;
    virtual void close() = 0;
    virtual void decode(const void *data, int size) = 0;
    /// Null when nothing is to be shown at that time.
    virtual const SubsUnit *unitAt(uint milliseconds) = 0;

    /// Comes on another thread than decode().
    virtual void setCurrentTrack(int track) { m_currentTrack = track; }
    virtual int currentTrack() const { return m_currentTrack; }
    virtual void setHasSubs(bool hasSubs) { m_hasSubs = hasSubs; }
    virtual bool hasSubs() const { return m_hasSubs; }

private:
    std::atomic<int> m_currentTrack = 0;
    std::atomic<bool> m_hasSubs = false;
};

} // namespace velmo
