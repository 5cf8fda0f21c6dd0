// Where the host is in its song.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"
#include "SongTempo.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// For hosts that may tell their position several times in one block.
class BlockPlayHead : public juce::AudioPlayHead
{
public:
    /// Audio thread, from the block's start on. `getPosition` then tells what the host has said up to this frame.
    /// Answers the frame for which it says more, which lies behind the block when there is none.
    virtual int moveTo(int frame) = 0;
};

/// An LV2 host may tell its position only when it jumps or the tempo changes, and that block may be one that the
/// renderer bypasses. So the last position that was told holds, and moves on while the host plays.
///
/// Audio thread: no locks, no allocation.
class HostTransport
{
public:
    /// The position at the start of a stretch of this duration. The play head may be null.
    PlaybackInfo beginBlock(const juce::AudioPlayHead* playHead, double seconds);

private:
    PlaybackInfo expected;
    SongTempo tempo;
};

} // namespace Sampler
