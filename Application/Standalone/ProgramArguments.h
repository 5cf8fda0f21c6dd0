// Checks the command-line arguments of the stand-alone player.

#pragma once

#include <iosfwd>
#include <optional>

#include <juce_core/juce_core.h>

namespace Sampler
{

/// Prints the answer to arguments such as "--help", and an error message if an argument is unknown. In these cases,
/// returns the exit status of the program. Returns nothing if the player should start.
std::optional<int> answerArguments(const juce::StringArray& arguments, std::ostream& output, std::ostream& problems);

} // namespace Sampler
