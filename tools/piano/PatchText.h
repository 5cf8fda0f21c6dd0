// The voicing: how loud each recording plays on which keys and velocities, as SFZ text.

#pragma once

#include "Survey.h"

namespace piano
{

enum class Dynamics
{
    /// One layer for each note, whose level follows the velocity.
    switched,
    /// Each layer at a level of its own, fading into the next. The player moves the fades to the wheel.
    crossfaded
};

enum class Position
{
    close,
    /// The same samples as a far wall returns them: later, darker, with the sides swapped, and dying more slowly.
    room
};

/// The amplitude that a velocity is to have, 1 at 127. A layer's own is that of its highest velocity.
double getLoudness(int velocity);

/// `samplesFolder` holds the survey's files under their own names, and is seen from the text's folder.
std::string makePatchText(const Survey& survey, Dynamics dynamics, Position position, const std::string& samplesFolder);

} // namespace piano
