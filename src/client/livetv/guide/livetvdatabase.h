#pragma once

namespace velmo {

/// The programme guide, which holds nothing yet. One for the process.
class LiveTvDatabase {
public:
    static LiveTvDatabase *instance()
    {
        static LiveTvDatabase database;
        return &database;
    }
};

} // namespace velmo
