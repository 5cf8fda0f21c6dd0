#include "QvFrontend/ArticulationMap/Editing/Children.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{
namespace
{

bool isPreset(const QvSharedSort& child)
{
    return child.kind == QvSharedSort::Kind::polyMapPreset;
}

} // namespace

ChildProperties getProperties(QvSharedSort& child)
{
    if (isPreset(child))
    {
        auto& preset = static_cast<QvPolyMapPresetModel&>(child);
        return {preset.polyMapID, preset.title, preset.switchValue, preset.active, preset.preloadInitiated};
    }
    auto& articulation = static_cast<QvArticulationModel&>(child);
    return {articulation.id, articulation.title, articulation.mainOptions.switchValue, articulation.active,
            articulation.preloadInitiated};
}

ChildPtr getSelectedChild(const QvSamplerModel& samplerModel)
{
    if (auto articulation = samplerModel.getSelectedArticulation())
        return articulation;
    return samplerModel.getSelectedPolyMapPreset();
}

ChildPtr findActiveChild(const QvInstrumentModel& instrument)
{
    const auto isActive = [](const auto& child) { return child.active.get(); };
    if (auto articulation = instrument.articulations.find(isActive))
        return articulation;
    return instrument.polyMapPresets.find(isActive);
}

void selectChild(QvSharedSort& child)
{
    if (!isPreset(child))
        return static_cast<QvArticulationModel&>(child).select();

    // A key switch may have left it selected and silent.
    auto& preset = static_cast<QvPolyMapPresetModel&>(child);
    if (!preset.active.get())
        preset.deselect();
    preset.select();
}

void removeChild(QvSamplerModel& samplerModel, InstrumentPtr instrument, ChildPtr child)
{
    // The parameter outlasts the lock: the audio doesn't wait for the patches to go, and is never their last holder.
    const auto lock = samplerModel.getMidiMutex().lockUnlessHeld();
    if (isPreset(*child))
        instrument->removePolyMapPreset(std::static_pointer_cast<QvPolyMapPresetModel>(child));
    else
        instrument->removeArticulation(std::static_pointer_cast<QvArticulationModel>(child));
}

void reorderChildren(QvInstrumentModel& instrument, const std::vector<ChildPtr>& order)
{
    const auto children = instrument.sharedSortList.snapshot();
    if (std::ranges::equal(children, order))
        return;

    std::vector<int> values;
    for (const auto& child : children)
        values.push_back(getProperties(*child).switchValue.get());
    // At one stroke, so that no listener sees two children on one key.
    for (std::size_t place = 0; place < order.size(); ++place)
        getProperties(*order[place]).switchValue.store(values.at(place));
    instrument.triggerSwitchValueListenerForAllArticulations();
    instrument.sortChildren();
}

void stepValue(Property<int>& value, int delta, int lowest, int highest)
{
    value.set(static_cast<int>(std::clamp<std::int64_t>(std::int64_t{value.get()} + delta, lowest, highest)));
}

} // namespace Sampler
