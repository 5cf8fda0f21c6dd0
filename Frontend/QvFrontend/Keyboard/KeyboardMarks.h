// What the keyboard shows of an instrument.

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
    /// With their titles. A single child has nothing to switch to, and isn't marked.
    std::map<int, std::string> keySwitches;
    KeySet activeKeySwitches;
    /// The keys for the alternative release and for muting the auto sustain, where a child has a use for them.
    KeySet otherKeySwitches;
    int transposition = 0;
    /// The lowest and the highest key, before the transposition.
    juce::Range<int> unstretched;

    bool operator==(const KeyboardMarks&) const = default;
};

/// With `ofAllChildren`, the keys of those that aren't active count as playable too.
KeyboardMarks readKeyboardMarks(const QvSamplerModel& model, const QvInstrumentModel& instrument, bool ofAllChildren);

} // namespace Sampler
