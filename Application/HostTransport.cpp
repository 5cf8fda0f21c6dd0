#include "HostTransport.h"

namespace Sampler
{

PlaybackInfo HostTransport::beginBlock(const juce::AudioPlayHead* playHead, double seconds)
{
    PlaybackInfo position = expected;
    position.isTold = false;
    if (const auto told = playHead != nullptr ? playHead->getPosition() : juce::nullopt)
    {
        position.isPlaying = told->getIsPlaying();
        position.isTold = told->getPpqPosition().hasValue();
        position.ppqPosition = told->getPpqPosition().orFallback(expected.ppqPosition);
        position.bpm = told->getBpm().orFallback(expected.bpm);
        if (const auto time = told->getTimeInSeconds(); time && position.isPlaying)
            position.bpm = tempo.follow(*time, position.ppqPosition, position.bpm, seconds);
        if (const auto signature = told->getTimeSignature())
        {
            position.timeSigNumerator = signature->numerator;
            position.timeSigDenominator = signature->denominator;
        }
    }
    expected = advanced(position, seconds);
    return position;
}

} // namespace Sampler
