/*
 * Makes at most one process the host of the board and holds the board for it. Powering on takes a
 * file lock, builds the board with the lock inside and then publishes it; powering off withdraws
 * it. Callers of instance() share ownership, so the board, and with it the lock, lasts until the
 * last of them lets go.
 */
#include "board/board.h"

#include "board/outputcommands.h"
#include "board/screenservices.h"
#include "core/log.h"

#include <fcntl.h>
#include <sstream>
#include <sys/file.h>

namespace velmo::nexus {

namespace {

constexpr char lockPath[] = "/run/nexus.lock";

std::mutex g_mutex;
// Never destroyed: a process that exits without NEXUS_Platform_Uninit leaves the board's threads running.
std::shared_ptr<Board> &g_board = *new std::shared_ptr<Board>;

/// BOARD_SETUP holds tvctl commands, parted by ";", for what must be so before the host first looks.
void runSetupCommands(const Console &console)
{
    // Without the variable no command runs; one that fails is logged and the next still runs.
    const char *commands = std::getenv("BOARD_SETUP");
    std::istringstream stream(commands ? commands : "");
    for (std::string line; std::getline(stream, line, ';');)
        if (const TvAnswer answer = console.execute(line); !answer.ok)
            logFailure("BOARD_SETUP: " + answer.text);
}

} // namespace

std::shared_ptr<Board> Board::instance()
{
    const std::lock_guard lock(g_mutex);
    return g_board;
}

bool Board::powerOn()
{
    FileDescriptor file(open(lockPath, O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
    if (!file) {
        logSystemFailure(std::string("cannot open ") + lockPath);
        return false;
    }
    // The lock belongs to this opening of the file, so a second attempt in the same process fails
    // as well. The kernel drops it when the process dies, so a file left behind does no harm.
    if (flock(file.get(), LOCK_EX | LOCK_NB) != 0) {
        logFailure("the platform is initialised already, maybe by another process");
        return false;
    }
    auto board = std::make_shared<Board>(std::move(file));
    const std::lock_guard lock(g_mutex);
    g_board = std::move(board);
    return true;
}

void Board::powerOff()
{
    // Declared before the guard and so destroyed after it: the board's threads are stopped with
    // the mutex free.
    std::shared_ptr<Board> board;
    const std::lock_guard lock(g_mutex);
    board.swap(g_board);
}

Board::Board(FileDescriptor lock) : m_lock(std::move(lock))
{
    // The parts are built by now and have added their commands, so the setup commands, run last,
    // find them along with those added here.
    offerScreenServices(switchboard, screen);
    addOutputCommands(console, registers, screen);
    runSetupCommands(console);
}

Board::~Board()
{
    switchboard.stop();
}

} // namespace velmo::nexus
