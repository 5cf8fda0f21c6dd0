// How the entry of a plug-in format gets at the processor that JUCE makes for it.

#pragma once

#include <functional>

namespace Sampler
{

class QvSamplerAudioProcessor;

/// Called with each processor that this thread makes, before JUCE prepares it.
inline thread_local std::function<void(QvSamplerAudioProcessor&)> onPluginCreated;

} // namespace Sampler
