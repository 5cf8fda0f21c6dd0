// The key-switch settings that all instruments of an instance share.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

#include <cstdint>

namespace Sampler
{

/// MIDI note numbers, unchecked: one above 127 matches no note. The audio thread reads them.
class QvKeyswitchOptionsModel : public Model
{
public:
    /// The first key switch of an instrument whose range starts at note 36 or above, and of one that starts below.
    Property<std::uint32_t> ksAreaStartHighInstrument{24}, ksAreaStartLowInstrument{96};
    /// While held, these choose the alternative release and mute the auto sustain. They don't sound.
    Property<std::uint32_t> ksAltRelease{23}, ksAutoSustainMute{21};

    void reset() { resetAll(ksAreaStartHighInstrument, ksAreaStartLowInstrument, ksAutoSustainMute, ksAltRelease); }
};

} // namespace Sampler
