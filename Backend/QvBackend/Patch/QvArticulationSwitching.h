// How an instrument chooses among its articulations.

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

/// Whether several articulations may be active at once.
enum class QvArticulationSwitchMode
{
    POLY,
    MONO
};

} // namespace Sampler
