// What the drops on the map do to the instance.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"
#include "QvFrontend/ArticulationMap/Editing/Children.h"

/// Whatever is replaced or moved away is removed only after its successor has been loaded; those that load answer
/// whether it was. They hold their own references, because a removal deletes the row that called them. A place is an
/// index into the list as it was before, and may be its end.
namespace Sampler::MapEdits
{

// Between instruments.

void moveInstrument(QvSamplerModel& sampler, const QvInstrumentModel& instrument, int place);
/// For an instrument that stands for its only articulation.
void moveInstrumentOntoChannel(QvSamplerModel& sampler, const QvInstrumentModel& instrument, int place);
/// It gets a free channel, and the source's settings and microphones.
bool moveChildToNewInstrument(QvSamplerModel& sampler, InstrumentPtr source, ChildPtr child);
/// A large one becomes several.
bool addInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, int place);
bool addInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids, int place);

// Into an instrument.

/// With its settings. An instrument that it leaves empty is removed.
bool moveChild(QvSamplerModel& sampler, InstrumentPtr source, ChildPtr child, InstrumentPtr target, int place);
bool addChildren(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                 InstrumentPtr target, int place);
/// The new one takes over the channel. No ids mean everything.
bool replaceInstrument(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                       InstrumentPtr replaced);

// Onto a child.

/// Answers with the loaded preset, or else articulation, which takes over the switch value and plays if the replaced
/// one did; with null after a failure.
ChildPtr replaceChild(QvSamplerModel& sampler, const QvLibraryInstrumentModel& source, const EntryIds& ids,
                      InstrumentPtr instrument, ChildPtr replaced);

} // namespace Sampler::MapEdits
