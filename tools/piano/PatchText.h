// Which sample plays on which keys and velocities, as SFZ text.

#pragma once

#include "Voicing.h"

#include <map>

namespace piano
{

enum class Dynamics
{
    /// One layer for each note, whose level follows the velocity.
    switched,
    /// Each layer at a level of its own, fading into the next. The player moves the fades to the wheel.
    crossfaded
};

/// From the name of each take to what follows "sample=".
using SamplePaths = std::map<std::string, std::string>;

std::string makePatchText(const Survey& survey, Dynamics dynamics, Position position, const SamplePaths& samples);

} // namespace piano
