// Generates the SFZ texts of the piano, which define the keys and velocities of each sample.

#pragma once

#include "Voicing.h"

#include <map>

namespace piano
{

enum class Dynamics
{
    /// Each note plays one layer, and its level depends on the velocity.
    switched,
    /// All layers have fixed levels and crossfade into each other. The modulation wheel controls the crossfades.
    crossfaded
};

/// Maps the names of the takes to the paths that an SFZ text needs after "sample=".
using SamplePaths = std::map<std::string, std::string>;

std::string makePatchText(const Survey& survey, Dynamics dynamics, Position position, const SamplePaths& samples);

} // namespace piano
