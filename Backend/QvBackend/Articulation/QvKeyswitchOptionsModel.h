// The settings for key switches. They apply to all instruments in one instance of the player.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

#include <cstdint>

namespace Sampler
{

/// All values are MIDI note numbers. A value above 127 is allowed, and means that there is no such key. The audio
/// thread may read the values.
class QvKeyswitchOptionsModel : public Model
{
public:
    /// Where the key switches begin. The first value is for instruments whose lowest note is 36 or higher, and the
    /// second one is for all others.
    Property<std::uint32_t> ksAreaStartHighInstrument{24}, ksAreaStartLowInstrument{96};
    /// While the user holds the first key, the alternative release samples are used. While the user holds the second
    /// key, auto sustain is off. These keys don't play notes.
    Property<std::uint32_t> ksAltRelease{23}, ksAutoSustainMute{21};

    void reset() { resetAll(ksAreaStartHighInstrument, ksAreaStartLowInstrument, ksAutoSustainMute, ksAltRelease); }
};

} // namespace Sampler
