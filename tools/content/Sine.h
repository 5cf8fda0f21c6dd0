// The samples of the test instruments.

#pragma once

#include "PositionWriter.h"

namespace content
{

/// At 48000 Hz, on one channel of two.
struct Sine
{
    double frequency = 0.0;
    double amplitude = 0.0;
    int seconds = 0;
    std::size_t channel = 0;
};

/// The answer is what follows "sample=".
std::string addSine(PositionWriter& writer, const std::string& name, const Sine& sine);

} // namespace content
