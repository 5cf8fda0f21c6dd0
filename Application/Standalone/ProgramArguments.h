// What the stand-alone player is started with.

#pragma once

#include <iosfwd>
#include <optional>

#include <juce_core/juce_core.h>

namespace Sampler
{

/// Answers a question such as "--help", and names an argument that isn't understood. The result is the program's exit
/// status, or nothing when the player is to start.
std::optional<int> answerArguments(const juce::StringArray& arguments, std::ostream& output, std::ostream& problems);

} // namespace Sampler
