// From entries of the library to entries of the map.

#pragma once

#include "QvBackend/Sampler/QvInstrumentLoadResult.h"

#include <string>

namespace Sampler
{

class QvInstrumentDefinition;
class QvLibraryArticulationModel;
class QvLibraryInstrumentModel;
class QvSamplerModel;
struct LibraryEntries;

/// Ids of articulations and presets, in the order in which they get their switch values.
using EntryIds = std::vector<std::string>;

bool hasLegatoVariant(const QvLibraryArticulationModel& articulation);

/// Every articulation, each after its legato variant if it has one, and every preset.
LibraryEntries listAllEntries(const QvLibraryInstrumentModel& libraryInstrument);

/// Slots that name nothing are skipped. Mind that loadInstrument() takes an empty list for everything.
EntryIds listEntryIds(const QvLibraryInstrumentModel& libraryInstrument, const LibraryEntries& entries);

/// Two octaves of key switches.
inline constexpr std::size_t entriesPerPart = 24;
std::vector<EntryIds> splitIntoParts(const EntryIds& ids);

inline constexpr auto invalidInstrumentText = "The instrument is invalid.";

/// Null, and reported, when nothing is installed or a file is invalid. Throws for a file that can't be read.
std::shared_ptr<QvInstrumentDefinition> readValidDefinition(const QvLibraryInstrumentModel& libraryInstrument,
                                                            const char* invalidText = invalidInstrumentText);

struct DropPlace
{
    /// The listed instrument to add to. Without one a new instrument is made.
    const QvInstrumentModel* existing = nullptr;
    /// Among the existing instrument's articulations, or else among the instruments. -1 appends.
    int position = -1;
    /// Of a new instrument. -1 takes a free one.
    int midiChannel = -1;
};

/// Asks for missing files, reads the definition and loads; no ids mean everything. Here `succeeded` also says that a
/// child was added, and a new instrument that got none is removed again. Throws for a file that can't be read.
QvInstrumentLoadResult loadForDrop(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& libraryInstrument,
                                   const EntryIds& ids, const DropPlace& place = {});

} // namespace Sampler
