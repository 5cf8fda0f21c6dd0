// Loads the instrument, articulation or preset that the user double-clicks on the library page or the search page.
// Always creates a new instrument, even if the same one is already loaded. There is one exception: if the instrument
// was missing in the project and has been restored, the first double click only selects it.
//
// If files are missing, the user is asked for them, and loading continues when they have been found. Errors are
// reported with the title "Load Error". If no part of an instrument is installed, nothing happens.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"

namespace Sampler::DoubleClickLoading
{

void loadWhole(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument);

/// Loads the whole instrument. If it has more than 24 articulations, loads it as several instruments, so that two
/// octaves are enough for the key switches of each instrument.
void loadWholeInParts(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument);

/// Loads the articulations and presets with these IDs as a new instrument. If `ids` is empty, loads the whole
/// instrument.
void loadEntries(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument, const EntryIds& ids);

/// Returns a list with the ID of this articulation or preset. If `entry` is null, the list is empty.
template <typename Entry>
EntryIds listIdOf(const std::shared_ptr<Entry>& entry)
{
    return entry != nullptr ? EntryIds{entry->id.get()} : EntryIds{};
}

/// Selects the first of these articulations or presets in the library. Does nothing if `ids` is empty.
void selectEntry(const QvSamplerModel& samplerModel, const EntryIds& ids);

} // namespace Sampler::DoubleClickLoading
