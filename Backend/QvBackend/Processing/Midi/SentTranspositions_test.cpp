#include "QvBackend/Processing/Midi/SentTranspositions.h"

#include <gtest/gtest.h>

namespace Sampler
{

TEST(SentTranspositions, EachTranspositionCanBeClaimedOnlyOnceModulo128)
{
    SentTranspositions sent;
    for (int transposition = -64; transposition < 64; ++transposition)
        EXPECT_TRUE(sent.claim(transposition));
    for (const int transposition : {0, -12, 13, 1000, -1000})
        EXPECT_FALSE(sent.claim(transposition));

    EXPECT_TRUE(SentTranspositions::areEquivalent(-1, 127));
    EXPECT_FALSE(SentTranspositions::areEquivalent(-1, 1));
}

} // namespace Sampler
