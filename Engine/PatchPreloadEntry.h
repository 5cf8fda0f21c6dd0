// A part of a sample that should be in memory before a patch is played.

#pragma once

#include <cstdint>
#include <string>
#include <tuple>

namespace Sampler
{

struct PatchPreloadEntry
{
    /// The path of the sample, as in the engine's list of audio files.
    std::string fileName;
    std::uint64_t startFrame = 0;
    double seconds = 0.0;
    std::uint8_t trigger = 0;
    /// The opcode `last_note_interval` of the region, or -128 if it isn't set.
    std::int16_t lastNoteInterval = -128;

    /// Two entries are equal if they have the same file and start frame. The other members don't matter.
    bool operator<(const PatchPreloadEntry& other) const
    {
        return std::tie(fileName, startFrame) < std::tie(other.fileName, other.startFrame);
    }
};

} // namespace Sampler
