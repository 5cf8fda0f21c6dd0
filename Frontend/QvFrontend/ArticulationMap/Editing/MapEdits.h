// Changes the list of loaded instruments after the user has dropped something on it.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"
#include "QvFrontend/ArticulationMap/Editing/Children.h"

/// If something is replaced or moved, the original is removed only after the new instrument, articulation or preset has
/// been loaded. If this fails, the functions return false and the original stays.
///
/// The functions take shared pointers by value. Otherwise they could lose their arguments, because removing an object
/// also deletes the row that has called the function.
///
/// `place` is an index into the list before the change, or the size of the list.
namespace Sampler::MapEdits
{

// These functions handle drops between two instruments.

void moveInstrument(QvSamplerModel& sampler, const QvInstrumentModel& instrument, int place);
/// Called when the user moves an instrument by dragging its only articulation. The instrument gets the MIDI channel of
/// the place where it was dropped.
void moveInstrumentOntoChannel(QvSamplerModel& sampler, const QvInstrumentModel& instrument, int place);
/// The new instrument gets a free MIDI channel. Its settings and microphone positions are copied from `source`.
bool moveChildToNewInstrument(QvSamplerModel& sampler, InstrumentPtr source, ChildPtr child);
/// A library instrument with many articulations is loaded as several instruments.
bool addInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, int place);
bool addInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids, int place);

// These functions handle drops into an instrument.

/// The child keeps its settings. If `source` is empty afterwards, it is removed.
bool moveChild(QvSamplerModel& sampler, InstrumentPtr source, ChildPtr child, InstrumentPtr target, int place);
bool addChildren(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                 InstrumentPtr target, int place);
/// Loads the entries with these IDs, or all if `ids` is empty. The new instrument gets the MIDI channel of the old one.
bool replaceInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                       InstrumentPtr replaced);

// This function handles drops onto an articulation or a preset.

/// Returns the new articulation or preset, or null after a failure. It gets the switch value of the old one, and is
/// active if the old one was active. If several entries are loaded, the first preset is the replacement, or the first
/// articulation if there is no preset.
ChildPtr replaceChild(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                      InstrumentPtr instrument, ChildPtr replaced);

} // namespace Sampler::MapEdits
