// browser-standalone with the bar, the status window and the pointer, which no setting of its own turns on.

#include <standalone/standalonehost.h>

int main(int argc, char **argv)
{
    return velmo::browser::StandaloneHost({true, true, true}).main(argc, argv);
}
