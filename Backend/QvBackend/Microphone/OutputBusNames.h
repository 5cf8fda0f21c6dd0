// The names of the outputs that the user can choose in the mixer.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

class ExtendedEngine;

/// Returns "1/2", "3/4" and so on. The index of a name is also the index of the output.
std::vector<std::string> getOutputBusNames(const ExtendedEngine& engine);

} // namespace Sampler
