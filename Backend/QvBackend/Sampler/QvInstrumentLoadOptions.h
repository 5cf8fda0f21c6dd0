// What is loaded of an instrument, and where to.

#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Sampler
{

/// By default all of it becomes a new instrument behind the others.
struct QvInstrumentLoadOptions
{
    /// Articulations, legato variants and presets. None mean every one.
    std::vector<std::string> ids = {};

    /// The instrument to add them to.
    std::optional<int> existingIndex = std::nullopt;
    /// The place among its articulations whose switch value they take. Negative for free values.
    int insertPosition = -1;

    /// The place of a new instrument. Negative for the end.
    int insertIndex = -1;
    /// The channel of a new instrument. Negative for a free one.
    int midiChannel = -1;
};

} // namespace Sampler
