/*
 * Duplicates the descriptor with close-on-exec set; a failed duplication leaves -1, as if none was
 * given.
 */
#include "link/message.h"

#include <fcntl.h>

namespace velmo::nexus {

Message::Message(uint32_t tag, std::string bytes, int descriptor)
    : m_tag(tag),
      m_bytes(std::move(bytes)),
      m_descriptor(descriptor < 0 ? -1 : fcntl(descriptor, F_DUPFD_CLOEXEC, 0))
{
}

} // namespace velmo::nexus
