/*
 * Runs the two-threaded player stress with 20 rounds in each thread.
 */
#include "stress.h"

using velmo::test::PlayerStress;

TEST_F(PlayerStress, TwentyRounds)
{
    stress(20);
}
