// Loads instruments, articulations and presets that the user drags from the library onto the list of loaded
// instruments.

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

/// The IDs of articulations and presets. Their order determines which key, controller value or program number activates
/// each of them.
using EntryIds = std::vector<std::string>;

bool hasLegatoVariant(const QvLibraryArticulationModel& articulation);

/// Lists all articulations and presets of the instrument. If an articulation has a legato variant, the variant is
/// listed before it.
LibraryEntries listAllEntries(const QvLibraryInstrumentModel& libraryInstrument);

/// Returns the IDs of these entries. Skips entries that don't exist. Don't pass an empty result to
/// QvSamplerModel::loadInstrument(), because it would load the whole instrument.
EntryIds listEntryIds(const QvLibraryInstrumentModel& libraryInstrument, const LibraryEntries& entries);

/// An instrument with more articulations and presets than this is loaded in several parts. The key switches of each
/// part then fit into two octaves.
inline constexpr std::size_t entriesPerPart = 24;
std::vector<EntryIds> splitIntoParts(const EntryIds& ids);

inline constexpr auto invalidInstrumentText = "The instrument is invalid.";

/// Reads the definition of the instrument from its files. If a file is invalid or no microphone position is installed,
/// reports `invalidText` as an error and returns null. Throws if a file can't be read.
std::shared_ptr<QvInstrumentDefinition> readValidDefinition(const QvLibraryInstrumentModel& libraryInstrument,
                                                            const char* invalidText = invalidInstrumentText);

struct DropPlace
{
    /// The loaded instrument to which the articulations and presets are added. If null, a new instrument is created for
    /// them.
    const QvInstrumentModel* existing = nullptr;
    /// The place of the new articulations in `existing`, or of the new instrument in the list of instruments. -1 means
    /// the end.
    int position = -1;
    /// The MIDI channel of a new instrument. -1 selects a free channel.
    int midiChannel = -1;
};

/// Loads the articulations and presets with these IDs, or all if `ids` is empty. If files are missing, loads nothing,
/// and asks the user where the files are. Afterwards, the user has to drop the articulations and presets again.
///
/// In the result, `succeeded` is true if at least one articulation or preset was added. If a new instrument would be
/// empty, it is removed again. Throws if a file can't be read.
QvInstrumentLoadResult loadForDrop(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& libraryInstrument,
                                   const EntryIds& ids, const DropPlace& place = {});

} // namespace Sampler
