// The common base class of articulations and presets. It allows an instrument to sort both of them in one list.

#pragma once

#include <atomic>

namespace Sampler
{

/// `kind` says whether an object is an articulation or a preset. Check it before you cast the object to one of the
/// derived classes.
class QvSharedSort
{
public:
    enum class Kind
    {
        articulation,
        polyMapPreset
    };

    const Kind kind;
    /// A copy of `switchValue`, the key or MIDI value that selects this articulation or preset. Instruments sort their
    /// articulations and presets by this number.
    std::atomic<int> sortValue{0};

protected:
    explicit QvSharedSort(Kind derivedKind) : kind(derivedKind) {}
    ~QvSharedSort() = default;
};

} // namespace Sampler
