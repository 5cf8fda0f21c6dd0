// What loading an instrument has brought into an instance.

#pragma once

#include <memory>
#include <vector>

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvPolyMapPresetModel;

/// Whoever replaces an entry with a loaded one removes the old entry only when `succeeded` is set.
struct QvInstrumentLoadResult
{
    bool succeeded = false;
    /// The instrument that was made or added to. Null when the load left none.
    std::shared_ptr<QvInstrumentModel> instrument;
    /// The children that this load added and left in it.
    std::vector<std::shared_ptr<QvArticulationModel>> articulations;
    std::vector<std::shared_ptr<QvPolyMapPresetModel>> polyMapPresets;
};

} // namespace Sampler
