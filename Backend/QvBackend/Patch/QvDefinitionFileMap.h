// Contains the paths of SFZ files, either for the patches of an instrument, or for the legato transitions of an
// articulation.

#pragma once

#include "SpinningMutex.h"

#include <map>
#include <string>

namespace Sampler
{

/// Thread-safe, because the audio thread needs the paths of the SFZ files when it applies new settings to a patch.
class QvDefinitionFileMap
{
public:
    /// The id of the microphone position, followed by the id of the articulation or the number of the transition type.
    using Key = std::pair<std::string, std::string>;
    using Entries = std::map<Key, std::string>;

    void setPatchDefinition(const std::string& micPositionId, const std::string& articulationId,
                            const std::string& path);
    void setFeatureDefinition(const std::string& micPositionId, int zoneTypeId, const std::string& path);

    /// These two functions return an empty string if no path has been set for the ids.
    std::string getPatchDefinition(const std::string& micPositionId, const std::string& articulationId) const;
    std::string getFeatureDefinition(const std::string& micPositionId, int zoneTypeId) const;

    Entries getEntries() const;
    void clear();

private:
    mutable threading::SpinningMutex mutex;
    Entries entries;
};

} // namespace Sampler
