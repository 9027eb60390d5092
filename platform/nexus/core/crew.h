#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace velmo::nexus {

/// A few sleeping threads that help one caller at a time through a piece of work.
class Crew {
public:
    explicit Crew(unsigned helpers);
    ~Crew();

    /// Runs the job here and on each helper that wakes up before that has ended, then waits for those. So
    /// the job takes its pieces from a common pile, and a busy machine makes it no slower than alone.
    void run(const std::function<void()> &job);

private:
    void help();

    std::mutex m_mutex;
    std::condition_variable m_called;
    std::condition_variable m_finished;
    const std::function<void()> *m_job = nullptr;
    uint64_t m_round = 0;
    int m_working = 0;
    bool m_dismissed = false;
    std::vector<std::thread> m_helpers;
};

} // namespace velmo::nexus
