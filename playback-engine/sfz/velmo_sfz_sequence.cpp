#include "sfz/velmo_sfz_sequence.h"

void velmo_sfz_sequence_step(velmo_sfz_sequence* sequence)
{
    velmo_sfz_sequence_step_randomly(sequence, 0);
}

void velmo_sfz_sequence_step_randomly(velmo_sfz_sequence* sequence, float chance)
{
    const auto draw = static_cast<uint32_t>(chance * 0x1p16f);
    for (uint32_t length = 1; length <= velmo_sfz_max_sequence_length; ++length)
    {
        const uint32_t skipped = (draw * (length - 1)) >> 16;
        const uint32_t step = sequence->steps[length - 1] + 1 + skipped;
        sequence->steps[length - 1] = static_cast<uint8_t>(step < length ? step : step - length);
    }
}
