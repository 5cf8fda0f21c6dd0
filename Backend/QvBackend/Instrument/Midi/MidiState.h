// What an instrument remembers from one MIDI event to the next. The MIDI mutex guards it.

#pragma once

#include "QvBackend/Instrument/Midi/EventSender.h"
#include "QvBackend/Instrument/Midi/HeldKeys.h"
#include "QvBackend/Instrument/Midi/LegatoLine.h"
#include "QvBackend/Instrument/Midi/SwitchTimer.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

/// The special keys that are down on one channel. Another articulation may be active by the time one comes up, so what
/// it has to undo is kept here.
struct HeldSpecialKeys
{
    std::optional<std::uint8_t> muteKey, releaseKey;
    std::uint8_t releaseController = 0;
};

struct QvInstrumentModel::MidiState
{
    explicit MidiState(QvInstrumentModel& instrument) : sender(instrument), legatoLine(instrument) {}

    EventSender sender;
    /// The user's switches reach it without the mutex.
    LegatoLine legatoLine;
    /// One for program changes and the switch controller together.
    SwitchTimer switchTimer;
    /// Key switches included.
    HeldKeys heldKeys;
    std::array<HeldSpecialKeys, ChannelEvent::numberOfChannels> specialKeys;
};

} // namespace Sampler
