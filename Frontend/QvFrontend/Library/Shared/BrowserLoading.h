// How the library page and the search page load what was double-clicked, always as a new instrument. Every failure is
// reported as a "Load Error", and an instrument of which nothing is installed is passed over without a word.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"

#include <functional>

namespace Sampler::BrowserLoading
{

inline constexpr auto invalidEntryText = "The instrument/articulation is invalid.";

/// Reads the instrument's files, and runs the action if they are valid.
void withValidDefinition(const QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument,
                         const char* invalidText, const std::function<void(const QvInstrumentDefinition&)>& action);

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
