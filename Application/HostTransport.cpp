#include "HostTransport.h"

namespace Sampler
{
namespace
{

PlaybackInfo toPlaybackInfo(const juce::AudioPlayHead::PositionInfo& position)
{
    const auto signature = position.getTimeSignature().orFallback(juce::AudioPlayHead::TimeSignature{0, 0});
    return {.isPlaying = position.getIsPlaying(),
            .ppqPosition = position.getPpqPosition().orFallback(0.0),
            .bpm = position.getBpm().orFallback(0.0),
            .timeSigNumerator = signature.numerator,
            .timeSigDenominator = signature.denominator};
}

} // namespace

PlaybackInfo HostTransport::beginBlock(const juce::AudioPlayHead* playHead, double seconds)
{
    const auto told = playHead != nullptr ? playHead->getPosition() : juce::nullopt;
    const PlaybackInfo position = told ? toPlaybackInfo(*told) : expected;
    expected = position.isPlaying ? advanced(position, seconds) : position;
    return position;
}

} // namespace Sampler
