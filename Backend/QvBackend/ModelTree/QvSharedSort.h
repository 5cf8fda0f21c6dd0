// What articulations and poly-map presets have in common: their place in an instrument's one order of switches.

#pragma once

#include <atomic>

namespace Sampler
{

/// Cast it to a QvArticulationModel or a QvPolyMapPresetModel according to its kind.
class QvSharedSort
{
public:
    enum class Kind
    {
        articulation,
        polyMapPreset
    };

    const Kind kind;
    /// Follows the switch value.
    std::atomic<int> sortValue{0};

protected:
    explicit QvSharedSort(Kind derivedKind) : kind(derivedKind) {}
    ~QvSharedSort() = default;
};

} // namespace Sampler
