// What the entry of a plug-in format has to tell the processor that JUCE makes for it.

#pragma once

#include <optional>

namespace Sampler
{

/// See `QvSamplerAudioProcessor::limitPreparedBlockLength`. JUCE prepares the processor as soon as it has made it.
inline thread_local std::optional<int> blockLengthOfNextPlugin;

} // namespace Sampler
