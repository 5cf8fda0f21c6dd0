// How the library page and the search page load what was double-clicked, always as a new instrument. The user is asked
// for files that are missing, and the load goes on once they are found. Every failure is reported as a "Load Error",
// and an instrument of which nothing is installed is passed over without a word.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"

namespace Sampler::BrowserLoading
{

void loadWhole(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument);

/// As one instrument for every 24 entries.
void loadWholeInParts(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument);

/// No ids mean everything.
void loadEntries(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument, const EntryIds& ids);

/// The id of an articulation or a preset, if there is one.
template <typename Entry>
EntryIds listIdOf(const std::shared_ptr<Entry>& entry)
{
    return entry != nullptr ? EntryIds{entry->id.get()} : EntryIds{};
}

/// Makes the first of the ids, if there is any, the library's selected articulation.
void selectEntry(const QvSamplerModel& samplerModel, const EntryIds& ids);

} // namespace Sampler::BrowserLoading
