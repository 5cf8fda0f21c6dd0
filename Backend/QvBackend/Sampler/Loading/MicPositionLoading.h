// Reads one mic-position file into an instrument: the position, and the articulations and presets recorded there.
//
// Message thread. Nothing here reads from the disk or makes patches: arm and deploy the instrument afterwards.
//
// A file for a later version of the player throws `QvInstrumentInvalidJSONError` before anything has changed, a broken
// articulation or preset `QvArticulationInvalidJSONError`, and any other fault a `std::runtime_error`. What was
// loaded until then stays.

#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Sampler
{

class QvInstrumentModel;
class QvMicPositionFile;
class QvSamplerModel;
class QvSharedSort;

struct MicPositionLoad
{
    /// The articulations, legato variants and presets to load. Empty for all that the file defines.
    std::vector<std::string> ids;
    /// Children that a definition with their id leaves alone: it makes a new child beside them.
    std::set<std::shared_ptr<const QvSharedSort>> preexisting;
    /// The place among the articulations whose switch value a new child takes. Negative for any free value.
    int insertPosition = -1;
};

/// A position that the instrument has already keeps its mixer settings; a new one goes to `positionIndex`, or to the
/// end. True when the position is new and its file enables it.
bool loadMicPositionIntoInstrument(QvSamplerModel& sampler, const std::shared_ptr<QvInstrumentModel>& instrument,
                                   const QvMicPositionFile& file, std::size_t positionIndex,
                                   const MicPositionLoad& load);

/// Gives an instrument that is in use one more position, for just the articulations and presets that it has. They
/// and its effect buses keep their settings, but its first position ends their being off for want of content.
void appendMicPosition(QvSamplerModel& sampler, const std::shared_ptr<QvInstrumentModel>& instrument,
                       const QvMicPositionFile& file);

} // namespace Sampler
