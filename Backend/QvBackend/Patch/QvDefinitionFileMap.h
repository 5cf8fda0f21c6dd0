// Where the SFZ files of an instrument's patches, or of an articulation's legato features, lie.

#pragma once

#include "SpinningMutex.h"

#include <map>
#include <string>

namespace Sampler
{

/// Any thread may call: a redeploy looks files up on the audio thread.
class QvDefinitionFileMap
{
public:
    /// The microphone position's id, and an articulation's id or a zone type's number.
    using Key = std::pair<std::string, std::string>;
    using Entries = std::map<Key, std::string>;

    void setPatchDefinition(const std::string& micPositionId, const std::string& articulationId,
                            const std::string& path);
    void setFeatureDefinition(const std::string& micPositionId, int zoneTypeId, const std::string& path);

    /// Empty when there is none.
    std::string getPatchDefinition(const std::string& micPositionId, const std::string& articulationId) const;
    std::string getFeatureDefinition(const std::string& micPositionId, int zoneTypeId) const;

    Entries getEntries() const;
    void clear();

private:
    mutable threading::SpinningMutex mutex;
    Entries entries;
};

} // namespace Sampler
