// For tests: finds out which tones of the instrument "testpages" are playing.

#pragma once

#include "TestPages.h"
#include "support/Measure.h"

namespace test
{

/// Returns the names of the tones in alphabetical order, separated by blanks. The signal must be a note on key 60 with
/// a sample rate of 48000 Hz.
inline std::string listHeardTones(Signal channel, double threshold = 0.01)
{
    std::string text;
    for (const auto& [tone, frequency] : content::getTestPagesFrequencies())
        if (amplitudeAt(channel, frequency, 48000.0) > threshold)
            text += (text.empty() ? "" : " ") + tone;
    return text;
}

} // namespace test
