// Stores programmes, sixteen at a time, until it is killed.

#include "application.h"
#include "livetv/guide/livetvdatabase.h"

#include <basekit/logger.h>

int main(int argc, char **argv)
{
    velmo::LiveTvDatabase *guide = velmo::Application::create(argc, argv)->liveTvModel();
    velmo::Logger::instance()->setLoggingLevel(velmo::LOG_LEVEL_ERROR);
    // Goes on from the last stored end, so a restart fills new slots; repeated ones would not
    // count as new.
    for (auto start = quint32(guide->lastEnd().value_or(1'900'000'000));;) {
        QVector<velmo::LiveTvDatabase::Event> events;
        for (quint32 id = 0; id < 16; ++id, start += 60)
            events.append({start, 60, id, "Title", QString(500, 'x'), "TV-G"});
        if (guide->addPrograms("7.1", events) == 16) {
            puts("stored");
            // Output to a pipe is buffered, and a kill would discard what was not flushed.
            fflush(stdout);
        }
    }
}
