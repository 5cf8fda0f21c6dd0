// Generates the samples of the test instruments.

#pragma once

#include "PositionWriter.h"

namespace content
{

/// A stereo sample at 48000 Hz. The sine is only in one channel, and the other channel is silent.
struct Sine
{
    double frequency = 0.0;
    double amplitude = 0.0;
    int seconds = 0;
    std::size_t channel = 0;
};

/// Returns the path that an SFZ text needs after "sample=" to play this sample.
std::string addSine(PositionWriter& writer, const std::string& name, const Sine& sine);

} // namespace content
