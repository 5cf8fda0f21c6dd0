// Lets the LV2 entry point access the processor of a new instance, which JUCE creates.

#pragma once

#include <functional>

namespace Sampler
{

class QvSamplerAudioProcessor;

/// Called for each processor that is created on this thread, before JUCE prepares it.
inline thread_local std::function<void(QvSamplerAudioProcessor&)> onPluginCreated;

} // namespace Sampler
