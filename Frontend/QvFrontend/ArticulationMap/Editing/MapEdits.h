// Changes the list of loaded instruments after the user has dropped something on it.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"
#include "QvFrontend/ArticulationMap/Editing/Children.h"

/// When a function replaces something, or moves it to another instrument, it first loads the new object, and then
/// removes the old one. If loading fails, the old object stays, and the function returns false or null.
///
/// The functions take shared pointers by value, because the caller's own pointer may be deleted during the call. For
/// example, it may be a member of the controller of a row, and the function may remove this row from the articulation
/// map.
///
/// `place` is an index in the list before the change. To add something at the end, pass the size of the list.
namespace Sampler::MapEdits
{

// These functions are called when the user drops something between two instruments, or below the last one.

void moveInstrument(QvSamplerModel& sampler, const QvInstrumentModel& instrument, int place);
/// Called when the user moves an instrument by dragging its only articulation. The instrument gets the MIDI channel of
/// the instrument that was at `place` before.
void moveInstrumentAndTakeOverChannel(QvSamplerModel& sampler, const QvInstrumentModel& instrument, int place);
/// The new instrument gets a free MIDI channel. Its settings and microphone positions are copied from `source`.
bool moveChildToNewInstrument(QvSamplerModel& sampler, InstrumentPtr source, ChildPtr child);
/// If the library instrument has more than `entriesPerPart` articulations and presets, they are distributed over
/// several new instruments.
bool addInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, int place);
bool addInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids, int place);

// These functions are called when the user drops something onto an instrument, or between its articulations and
// presets.

/// The child keeps its settings. If `source` is empty afterwards, it is removed.
bool moveChild(QvSamplerModel& sampler, InstrumentPtr source, ChildPtr child, InstrumentPtr target, int place);
bool addChildren(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                 InstrumentPtr target, int place);
/// Loads the entries with these IDs, or all if `ids` is empty. The new instrument gets the MIDI channel of the old one.
bool replaceInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                       InstrumentPtr replaced);

/// Called when the user drops something onto an articulation or a preset. If several articulations and presets are
/// dropped, only one of them replaces the old child: the first preset, or the first articulation if there is no preset.
/// The others are added to the instrument.
///
/// Returns the replacement, or null after a failure. The replacement gets the switch value of the old child. If the old
/// child was active, the replacement is active too, except for a preset in POLY mode.
ChildPtr replaceChild(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                      InstrumentPtr instrument, ChildPtr replaced);

} // namespace Sampler::MapEdits
