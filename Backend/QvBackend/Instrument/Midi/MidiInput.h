// Which events an instrument listens to, and at what pitch it plays them.

#pragma once

namespace Sampler
{

struct MidiInput
{
    /// 1 to 16, or 0 for all.
    int channel = 0;
    bool omniMode = false;
    int transposition = 0;

    bool accepts(int eventChannel) const { return omniMode || channel == 0 || channel == eventChannel; }

    /// Wraps around at both ends of the keyboard.
    int transpose(int note) const { return (note + transposition % 128 + 128) % 128; }
};

} // namespace Sampler
