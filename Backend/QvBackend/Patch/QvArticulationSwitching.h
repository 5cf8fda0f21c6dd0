// The user switches between the articulations of an instrument with keys, MIDI program changes or a MIDI controller.
// With MIDI_SWITCH, each articulation has its own MIDI channel instead.

#pragma once

namespace Sampler
{

enum class QvArticulationSwitchType
{
    KEYSWITCH,
    PC_SWITCH,
    CC_SWITCH,
    MIDI_SWITCH
};

/// In POLY mode, several articulations can be active at the same time.
enum class QvArticulationSwitchMode
{
    POLY,
    MONO
};

} // namespace Sampler
