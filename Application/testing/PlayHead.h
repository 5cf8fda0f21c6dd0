// For tests: a host's play head that tells what it is given.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace test
{

struct PlayHead : juce::AudioPlayHead
{
    void tellTempo(double beatsPerMinute) { position.emplace().setBpm(beatsPerMinute); }
    juce::Optional<PositionInfo> getPosition() const override { return position; }

    juce::Optional<PositionInfo> position;
};

} // namespace test
