#include "QvBackend/Processing/Midi/MetaEvents.h"

#include <gtest/gtest.h>

#include <vector>

namespace Sampler
{

using Bytes = std::vector<std::uint8_t>;

TEST(MetaEvents, TheLengthMayHaveSeveralBytes)
{
    EXPECT_EQ(parseTempoEvent(Bytes{0xff, 0x51, 3, 0x07, 0xa1, 0x20}), 120.0);
    EXPECT_EQ(parseTempoEvent(Bytes{0xff, 0x51, 0x80, 0x80, 3, 0x07, 0xa1, 0x20}), 120.0);
    EXPECT_EQ(parseTimeSignatureEvent(Bytes{0xff, 0x58, 4, 6, 3, 1, 96}), (TimeSignature{6, 8}));
}

TEST(MetaEvents, DamagedEventsAndInvalidValuesAreIgnored)
{
    for (const Bytes& event : {Bytes{0xff},
                               {0xff, 0x51},
                               {0xff, 0x51, 3, 7, 0xa1},
                               {0xff, 0x51, 2, 7, 0xa1, 0x20},
                               {0xff, 0x51, 3, 0, 0, 0},
                               {0xff, 0x51, 0x80, 0x80, 0x80, 0x80, 3, 7, 0xa1, 0x20},
                               {0xff, 0x58, 4, 6},
                               {0xff, 0x58, 4, 0, 2, 1, 96},
                               {0xff, 0x58, 4, 4, 200, 1, 96},
                               {0xff, 0x01, 3, 7, 2, 3}})
    {
        EXPECT_FALSE(parseTempoEvent(event)) << testing::PrintToString(event);
        EXPECT_FALSE(parseTimeSignatureEvent(event)) << testing::PrintToString(event);
    }
}

} // namespace Sampler
