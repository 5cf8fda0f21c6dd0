#include "HostTransport.h"

namespace Sampler
{

PlaybackInfo HostTransport::beginBlock(const juce::AudioPlayHead* playHead, double seconds)
{
    PlaybackInfo position = expected;
    if (const auto told = playHead != nullptr ? playHead->getPosition() : juce::nullopt)
    {
        position.isPlaying = told->getIsPlaying();
        position.ppqPosition = told->getPpqPosition().orFallback(expected.ppqPosition);
        position.bpm = told->getBpm().orFallback(expected.bpm);
        if (const auto signature = told->getTimeSignature())
        {
            position.timeSigNumerator = signature->numerator;
            position.timeSigDenominator = signature->denominator;
        }
    }
    expected = position.isPlaying ? advanced(position, seconds) : position;
    return position;
}

} // namespace Sampler
