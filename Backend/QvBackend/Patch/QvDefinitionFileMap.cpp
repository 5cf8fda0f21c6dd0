#include "QvBackend/Patch/QvDefinitionFileMap.h"

#include <mutex>

namespace Sampler
{

void QvDefinitionFileMap::setPatchDefinition(const std::string& micPositionId, const std::string& articulationId,
                                             const std::string& path)
{
    const std::lock_guard lock(mutex);
    entries[{micPositionId, articulationId}] = path;
}

void QvDefinitionFileMap::setFeatureDefinition(const std::string& micPositionId, int zoneTypeId,
                                               const std::string& path)
{
    setPatchDefinition(micPositionId, std::to_string(zoneTypeId), path);
}

std::string QvDefinitionFileMap::getPatchDefinition(const std::string& micPositionId,
                                                    const std::string& articulationId) const
{
    const std::lock_guard lock(mutex);
    const auto found = entries.find({micPositionId, articulationId});
    return found != entries.end() ? found->second : std::string();
}

std::string QvDefinitionFileMap::getFeatureDefinition(const std::string& micPositionId, int zoneTypeId) const
{
    return getPatchDefinition(micPositionId, std::to_string(zoneTypeId));
}

QvDefinitionFileMap::Entries QvDefinitionFileMap::getEntries() const
{
    const std::lock_guard lock(mutex);
    return entries;
}

void QvDefinitionFileMap::clear()
{
    const std::lock_guard lock(mutex);
    entries.clear();
}

} // namespace Sampler
