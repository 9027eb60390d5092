#include "controlfifo.h"

#include <browserengine/opera.h>
#include <host/controlrecord.h>
#include <host/log.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <utility>

namespace velmo::browser {

namespace {

constexpr size_t longestPath = 255;

/// -1 for anything but a FIFO of our own user.
int openFifo(const char *path)
{
    // As a writer too: with no writer left, the pipe would count as readable for ever.
    const int pipe = open(path, O_RDWR | O_NONBLOCK | O_CLOEXEC);
    if (struct stat file;
        pipe >= 0 && (fstat(pipe, &file) || !S_ISFIFO(file.st_mode) || file.st_uid != geteuid())) {
        close(pipe);
        return -1;
    }
    return pipe;
}

} // namespace

bool ControlFifo::initialize_ipc(const std::string &path)
{
    m_path =
        path.empty() || path.size() > longestPath ? format("/tmp/opera_directfb_control_%d", getpid()) : path;
    if (access(m_path.c_str(), F_OK) != 0) {
        LOG_NOTE("No pipe, create one");
        mkfifo(m_path.c_str(), S_IRUSR | S_IWUSR);
    }
    LOG_NOTE("%s: %s", controllerVariable, m_path.c_str());

    m_pipe = openFifo(m_path.c_str());
    if (m_pipe < 0) {
        LOG_ERROR("Could not open pipe to controller plugin, UI will probably not work correctly.");
        return false;
    }
    if (setenv(controllerVariable, m_path.c_str(), true) != 0) {
        LOG_ERROR(
            "Could not set environment variable that connects the pipe to the controller plugin, UI will "
            "probably not work correctly.");
        return false;
    }
    return true;
}

void ControlFifo::ipc_shutdown()
{
    if (m_pipe < 0)
        return;
    unsetenv(controllerVariable);
    unlink(m_path.c_str());
    close(std::exchange(m_pipe, -1));
}

bool ControlFifo::read_ipc_input(GOGI_OperaWindow *window)
{
    for (ControlRecord record; read(m_pipe, &record, sizeof record) == sizeof record;) {
        record.url[sizeof record.url - 1] = 0;
        // clang-format off
        switch (record.opcode) {
        case ControlRecord::Back: op_prev_page(window); break;
        case ControlRecord::Forward: op_next_page(window); break;
        case ControlRecord::Stop: op_stop(window); break;
        case ControlRecord::Reload: op_reload(window); break;
        case ControlRecord::OpenUrl: op_open_url(window, record.url); break;
        case ControlRecord::Exit: return false;
        }
        // clang-format on
    }
    return true;
}

} // namespace velmo::browser
