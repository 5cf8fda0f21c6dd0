// The notes that the chord arranger has started and not ended yet.

#pragma once

#include <vector>

namespace Sampler
{

struct HeldNote
{
    int noteNumber = 0;
    int midiChannel = 0;

    bool operator==(const HeldNote&) const = default;
};

using HeldNotes = std::vector<HeldNote>;

} // namespace Sampler
