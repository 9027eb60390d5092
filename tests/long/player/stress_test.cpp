// Meant for the sanitizers:
//   tools/build --tsan && tools/box --tree build/tsan/velmo tests/playerstress_test

#include "../../client/video/stress.h"

using velmo::test::PlayerStress;

TEST_F(PlayerStress, FiveHundredRounds)
{
    stress(500);
}
