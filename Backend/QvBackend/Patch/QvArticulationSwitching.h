// The user switches between the articulations of an instrument with keys, MIDI program changes or a MIDI controller.
// For MIDI_SWITCH, the player moves each articulation to its own instrument, and the MIDI channel selects the
// instrument.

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
