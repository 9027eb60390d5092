#pragma once

#include "base/glib.h"

namespace velmo::web {

/// Opens for the network process, which the wall keeps from the box's files, those that pages may read. Owned
/// by the engine, on its thread.
class FileLender {
public:
    /// Under the name that the environment has for it.
    explicit FileLender(std::function<bool(const std::string &path)> mayRead);
    ~FileLender();

private:
    void lend();

    const std::function<bool(const std::string &path)> m_mayRead;
    const int m_socket;
    Source m_requests;
};

} // namespace velmo::web
