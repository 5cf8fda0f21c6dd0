// How key switches, program changes and the switch controller choose among an instrument's articulations and presets.
// Audio thread, under the MIDI mutex: nothing allocates.

#pragma once

namespace Sampler
{

class QvInstrumentModel;

/// In POLY mode a key alone replaces what is active. Otherwise it activates its articulation and its preset.
void switchByKey(QvInstrumentModel& instrument, int key, bool isAnotherSwitchHeld);

// With `adds` these activate one child and leave the others alone. Without it they replace what is active.
void switchByProgram(QvInstrumentModel& instrument, int program, bool adds);
/// Switches are ranges up to 127, so the value selects the last one that has begun, be it an articulation or a preset.
void switchByController(QvInstrumentModel& instrument, int value, bool adds);

} // namespace Sampler
