// The properties of an instrument that the on-screen keyboard shows, such as playable keys and key switches.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"

#include <juce_core/juce_core.h>

#include <map>
#include <string>

namespace Sampler
{

class QvInstrumentModel;
class QvSamplerModel;

struct KeyboardMarks
{
    KeySet playable;
    /// The key switches, with the titles of their articulations and presets. Empty if there is only one articulation or
    /// preset, because then there is nothing to switch.
    std::map<int, std::string> keySwitches;
    KeySet activeKeySwitches;
    /// The keys that switch something other than articulations: one turns on the alternative release, and one mutes the
    /// auto sustain. Contains only the keys that are used by an active articulation or by any preset, even an inactive
    /// one.
    KeySet otherKeySwitches;
    int transposition = 0;
    /// The lowest and the highest key that the active articulation had originally, before the user stretched or
    /// transposed it.
    juce::Range<int> unstretched;

    bool operator==(const KeyboardMarks&) const = default;
};

/// If `ofAllChildren` is true, the keys of inactive articulations and presets count as playable too.
KeyboardMarks readKeyboardMarks(const QvSamplerModel& model, const QvInstrumentModel& instrument, bool ofAllChildren);

} // namespace Sampler
