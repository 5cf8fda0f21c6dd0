#include "QvBackend/Sampler/Document/StoredFlags.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/Document/KeptElements.h"

namespace Sampler
{

StoredFlags::StoredFlags(const MissingContent& missing, const QvInstrumentModel& instrument, const ChildKeys& childKeys)
    : keys(childKeys)
{
    // Use the saved flags only for the instrument that was loaded. remapWithMidiChannels() and remapWithSwitches()
    // replace it with new instruments, and choose which of their articulations and presets are active.
    if (missing.instanceId == instrument.instanceId)
        unused = missing.element->node.tryGetArrayItems(keys.array);
}

bool StoredFlags::takeFor(const std::string& childId, bool isActive)
{
    const auto stored =
        std::ranges::find(unused, childId, [&](const JSONNode& child) { return child.getValue(keys.id, ""); });
    if (stored == unused.end())
        return isActive;
    const bool wasActive = stored->getValue(keys.active, false);
    unused.erase(stored);
    return wasActive;
}

} // namespace Sampler
