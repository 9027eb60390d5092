// browser-standalone is a browser for trying pages without the television's interface: it reads the remote
// control itself and shows the pages' dialogs. Start it in its own folder, where its own pages lie.

#include "standalonehost.h"

int main(int argc, char **argv)
{
    const int status = velmo::browser::StandaloneHost().main(argc, argv);
    velmo::browser::endProcess(status);
}
