// What the mixer's strips offer as outputs.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

class ExtendedEngine;

/// "1/2", "3/4" and so on. A name's position is its output bus index.
std::vector<std::string> getOutputBusNames(const ExtendedEngine& engine);

} // namespace Sampler
