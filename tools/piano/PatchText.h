// Generates the SFZ texts of the piano, which define the keys and velocities of each sample.

#pragma once

#include "Voicing.h"

#include <map>

namespace piano
{

enum class Dynamics
{
    /// Each note plays one layer. The velocity selects the layer, and also controls the volume of the note.
    switched,
    /// The modulation wheel crossfades between the layers. The velocity doesn't change the volume of the note.
    crossfaded
};

/// Maps the names of the takes to the paths that an SFZ text needs after "sample=".
using SamplePaths = std::map<std::string, std::string>;

std::string makePatchText(const Survey& survey, Dynamics dynamics, Position position, const SamplePaths& samples);

} // namespace piano
