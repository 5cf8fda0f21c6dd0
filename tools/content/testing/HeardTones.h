// For tests: which tones of "testpages" sound.

#pragma once

#include "TestPages.h"
#include "support/Measure.h"

namespace test
{

/// Their names in alphabetical order, with blanks between, for a note on key 60 at 48000 Hz.
inline std::string listHeardTones(Signal channel, double threshold = 0.01)
{
    std::string text;
    for (const auto& [tone, frequency] : content::getTestPagesFrequencies())
        if (amplitudeAt(channel, frequency, 48000.0) > threshold)
            text += (text.empty() ? "" : " ") + tone;
    return text;
}

} // namespace test
