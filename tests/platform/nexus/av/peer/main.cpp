/// The other process of a test, which runs until it is killed.
///   host   hosts the board
///   FILE   plays it

#include "deck.h"

#include <rig/host.h>

#include <iostream>
#include <unistd.h>

using namespace velmo::test;

int main(int, char **argv)
{
    std::optional<Host> host;
    std::optional<Deck> deck;
    if (argv[1] == std::string("host"))
        offerDecoders(host.emplace().window);
    else if (!deck.emplace().play(argv[1]))
        return 1;
    std::cout << "ready" << std::endl;
    pause();
}
