// A section of a sample that a patch wants in memory before it plays.

#pragma once

#include <cstdint>
#include <string>
#include <tuple>

namespace Sampler
{

struct PatchPreloadEntry
{
    /// The path as the engine stores it.
    std::string fileName;
    std::uint64_t startFrame = 0;
    double seconds = 0.0;
    std::uint8_t trigger = 0;
    /// -128 when the region sets none.
    std::int16_t lastNoteInterval = -128;

    /// Entries with the same file and start frame are the same section, whatever else they say.
    bool operator<(const PatchPreloadEntry& other) const
    {
        return std::tie(fileName, startFrame) < std::tie(other.fileName, other.startFrame);
    }
};

} // namespace Sampler
