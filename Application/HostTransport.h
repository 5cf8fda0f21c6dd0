// Where the host is in its song.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// An LV2 host may tell its position only when it jumps or the tempo changes, and that block may be one that the
/// renderer bypasses. So the last position that was told holds, and moves on while the host plays.
///
/// Audio thread: no locks, no allocation.
class HostTransport
{
public:
    /// The position at the start of a block of this duration. The play head may be null.
    PlaybackInfo beginBlock(const juce::AudioPlayHead* playHead, double seconds);

private:
    PlaybackInfo expected;
};

} // namespace Sampler
