// What an instrument remembers from one MIDI event to the next. The MIDI mutex guards it.

#pragma once

#include "QvBackend/Instrument/Midi/EventSender.h"
#include "QvBackend/Instrument/Midi/HeldKeys.h"
#include "QvBackend/Instrument/Midi/PolyMapTracker.h"
#include "QvBackend/Instrument/Midi/SwitchTimer.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

struct QvInstrumentModel::MidiState
{
    explicit MidiState(QvInstrumentModel& instrument) : sender(instrument), tracker(instrument) {}

    EventSender sender;
    PolyMapTracker tracker;
    /// One for program changes and the switch controller together.
    SwitchTimer switchTimer;
    /// Key switches included.
    HeldKeys heldKeys;
};

} // namespace Sampler
