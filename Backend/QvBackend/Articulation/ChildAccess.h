// Functions that work for all children of an instrument: articulations and presets.

#pragma once

#include "QvBackend/Articulation/QvPolyMapPresetModel.h"

namespace Sampler
{

/// Returns null if the child is a preset.
inline QvArticulationModel* asArticulation(QvSharedSort& child)
{
    // The cast is unchecked and relies on `kind`. The functions below treat every child for which
    // this returns null as a preset, so a further kind would need its own case in each of them.
    return child.kind == QvSharedSort::Kind::articulation ? static_cast<QvArticulationModel*>(&child) : nullptr;
}

// Refers to the property inside the child, so writing to it changes the child, and the reference
// must not outlive it.
inline Property<bool>& getActiveFlag(QvSharedSort& child)
{
    auto* articulation = asArticulation(child);
    return articulation ? articulation->active : static_cast<QvPolyMapPresetModel&>(child).active;
}

inline Property<int>& getSwitchValue(QvSharedSort& child)
{
    auto* articulation = asArticulation(child);
    // An articulation keeps this value in its main options, a preset directly in itself.
    return articulation ? articulation->mainOptions.switchValue : static_cast<QvPolyMapPresetModel&>(child).switchValue;
}

// The values have the order of the children, and duplicates are kept. The elements are
// dereferenced, so none may be null.
template <typename Children>
std::vector<int> listSwitchValues(const Children& children)
{
    std::vector<int> values;
    for (const auto& child : children)
        values.push_back(getSwitchValue(*child).get());
    return values;
}

inline const QvPatchSet& getPatchSet(QvSharedSort& child)
{
    const auto* articulation = asArticulation(child);
    return articulation ? articulation->patchSet : static_cast<QvPolyMapPresetModel&>(child).patchSet;
}

// Returns a copy, which stays valid if the title changes later.
inline std::string getTitle(QvSharedSort& child)
{
    const auto* articulation = asArticulation(child);
    return articulation ? articulation->title.get() : static_cast<QvPolyMapPresetModel&>(child).title.get();
}

inline std::string getKeyswitchNote(QvSharedSort& child)
{
    const auto* articulation = asArticulation(child);
    return articulation ? articulation->mainOptions.getKeyswitchNote()
                        : static_cast<QvPolyMapPresetModel&>(child).getKeyswitchNote();
}

inline KeySet getSwitchBitmap(QvSharedSort& child)
{
    const auto* articulation = asArticulation(child);
    return articulation ? articulation->mainOptions.getSwitchBitmap()
                        : static_cast<QvPolyMapPresetModel&>(child).getSwitchBitmap();
}

} // namespace Sampler
