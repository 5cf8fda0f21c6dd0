// The data that an instrument needs to remember between two MIDI events. Protected by the MIDI mutex.

#pragma once

#include "QvBackend/Instrument/Midi/EventSender.h"
#include "QvBackend/Instrument/Midi/HeldKeys.h"
#include "QvBackend/Instrument/Midi/LegatoLine.h"
#include "QvBackend/Instrument/Midi/SwitchTimer.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

/// The special keys that are held on one channel (see QvInstrumentModel::pressSpecialKey). While the user holds
/// `releaseKey`, the MIDI controller `releaseController` has the value 127, which selects the alternative release
/// samples. The number of the controller is stored here, because another articulation with another controller may be
/// active when the user lets go of the key.
struct HeldSpecialKeys
{
    std::optional<std::uint8_t> muteKey, releaseKey;
    std::uint8_t releaseController = 0;
};

struct QvInstrumentModel::MidiState
{
    explicit MidiState(QvInstrumentModel& instrument) : sender(instrument), legatoLine(instrument) {}

    EventSender sender;
    /// Thread-safe, so you don't have to lock the MIDI mutex to use it.
    LegatoLine legatoLine;
    /// Detects program changes or controller values that closely follow each other. In POLY mode, they activate several
    /// articulations together.
    SwitchTimer switchTimer;
    /// All keys that are held, including key switches.
    HeldKeys heldKeys;
    std::array<HeldSpecialKeys, ChannelEvent::numberOfChannels> specialKeys;
};

} // namespace Sampler
