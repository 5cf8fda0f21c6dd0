// Applies the settings that control how the user switches between articulations. They affect the switch values, the
// active articulations, the key ranges and the poly map.

#include "QvBackend/Instrument/QvInstrumentModel.h"

#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Instrument/Midi/MidiState.h"
#include "QvBackend/Instrument/SwitchPlacement.h"
#include "QvBackend/ModelTree/QvPolyMapAxis.h"

namespace Sampler
{

namespace
{

constexpr auto isActive = [](const auto& child) { return child.active.get(); };

template <typename Child>
void deactivateAllBut(const ElementList<Child>& children, const std::type_identity_t<Child>* kept)
{
    for (const auto& child : children.snapshot())
        if (child.get() != kept)
            child->active.set(false);
}

/// Returns the first articulation that comes after `entry` in the list. If there is none, returns the last articulation
/// before `entry`, or null.
std::shared_ptr<QvArticulationModel> findNearestArticulation(const ElementList<QvSharedSort>& children,
                                                             const QvSharedSort& entry)
{
    std::shared_ptr<QvArticulationModel> nearest;
    bool isAfterEntry = false;
    for (const auto& child : children.snapshot())
    {
        isAfterEntry |= child.get() == &entry;
        if (child->kind != QvSharedSort::Kind::articulation)
            continue;
        nearest = std::static_pointer_cast<QvArticulationModel>(child);
        if (isAfterEntry)
            break;
    }
    return nearest;
}

} // namespace

SwitchPlacement QvInstrumentModel::getSwitchPlacement() const
{
    return {.type = switchType.get(),
            .keyRangeLow = keyRangeLow.get(),
            .keyRangeHigh = keyRangeHigh.get(),
            .areaStartHighInstrument = keyswitchOptions.ksAreaStartHighInstrument.get(),
            .areaStartLowInstrument = keyswitchOptions.ksAreaStartLowInstrument.get(),
            .areaShift = ksshift.get(),
            .midiChannel = midiChannel.get()};
}

void QvInstrumentModel::setSwitchTypeExt(QvArticulationSwitchType type)
{
    switchType.store(type);
    const bool isRange = type == QvArticulationSwitchType::CC_SWITCH;
    const auto inOldOrder = articulations.snapshot();
    for (const auto& articulation : inOldOrder)
        articulation->mainOptions.switchIsRange.set(isRange);
    for (const auto& preset : polyMapPresets.snapshot())
        preset->switchIsRange.set(isRange);

    const auto values = getSwitchPlacement().distribute(inOldOrder.size());
    for (std::size_t index = 0; index < values.size(); ++index)
        inOldOrder[index]->mainOptions.switchValue.set(values[index]);
}

void QvInstrumentModel::onArticulationSwitchChanged()
{
    sortChildren();
    remapSwitches();
}

void QvInstrumentModel::remapSwitches()
{
    KeySet values;
    for (const auto& articulation : articulations.snapshot())
        values |= articulation->mainOptions.getSwitchBitmap();
    for (const auto& preset : polyMapPresets.snapshot())
        values |= preset->getSwitchBitmap();
    combinedSwitchBitmap.store(values);
}

void QvInstrumentModel::triggerSwitchValueListenerForAllArticulations()
{
    remapSwitches();
    for (const auto& articulation : articulations.snapshot())
        articulation->updateChildSwitchValue();
    for (const auto& preset : polyMapPresets.snapshot())
        preset->updateChildSwitchValue();
    forEachSwitchValue([](Property<int>& value) { value.notify(); });
}

void QvInstrumentModel::decoupleKeyRanges()
{
    const auto block = articulations.snapshot();
    if (block.empty())
        return;
    auto key = getSwitchPlacement().findStartOffRange(block[0]->mainOptions.switchValue.get(), block.size());
    if (!key)
        return;
    for (const auto& articulation : block)
        articulation->mainOptions.setSwitchValueNoNotification((*key)++);
    triggerSwitchValueListenerForAllArticulations();
}

std::vector<int> QvInstrumentModel::getKeySwitchNotes() const
{
    std::vector<int> notes;
    if (switchType.equals(QvArticulationSwitchType::KEYSWITCH))
        for (const auto& child : sharedSortList.snapshot())
            if (const int value = getSwitchValue(*child).get(); isKey(value))
                notes.push_back(value);
    return notes;
}

void QvInstrumentModel::setKeySwitchNotes(std::span<const int> notes, int shift)
{
    auto note = notes.begin();
    for (const auto& child : sharedSortList.snapshot())
        if (auto& value = getSwitchValue(*child); isKey(value.get()) && note != notes.end())
            value.store(*note++);
    ksshift.set(shift);
    triggerSwitchValueListenerForAllArticulations();
    sortChildren();
}

void QvInstrumentModel::changeSwitchType(QvArticulationSwitchType type)
{
    const auto inOldOrder = sharedSortList.snapshot();
    // If the type is CC_SWITCH, continue even if it hasn't changed. Each child has a range of controller values. If
    // children have been added, these ranges may have different sizes, and have to become equal again.
    if (!switchType.set(type) && type != QvArticulationSwitchType::CC_SWITCH)
        return;
    ksshift.reset();
    setSwitchValues(inOldOrder, getSwitchPlacement().distribute(inOldOrder.size()));
}

void QvInstrumentModel::setSwitchValues(std::span<const ChildPtr> children, std::span<const int> values)
{
    for (std::size_t index = 0; index < values.size(); ++index)
        getSwitchValue(*children[index]).store(values[index]);
    triggerSwitchValueListenerForAllArticulations();
    sortChildren();
}

void QvInstrumentModel::setSwitchModeExt(QvArticulationSwitchMode mode)
{
    switchMode.store(mode);
    if (mode == QvArticulationSwitchMode::MONO)
        return keepFirstActiveChild();
    replaceActivePresetsByArticulation();
    updatePolyMap();
}

void QvInstrumentModel::keepFirstActiveChild()
{
    for (const auto& articulation : articulations.snapshot())
        articulation->isInPolyMap.set(false);
    const auto kept = articulations.find(isActive);
    deactivateAllBut(articulations, kept.get());
    deactivateAllBut(polyMapPresets, kept ? nullptr : polyMapPresets.find(isActive).get());
    for (const auto& articulation : articulations.snapshot())
    {
        articulation->pushPolyMapPlace();
        articulation->active.notify();
    }
}

void QvInstrumentModel::replaceActivePresetsByArticulation()
{
    const auto preset = polyMapPresets.find(isActive);
    const auto articulation = preset ? findNearestArticulation(sharedSortList, *preset) : nullptr;
    if (!articulation)
        return;
    deactivateAllBut(articulations, nullptr);
    deactivateAllBut(polyMapPresets, nullptr);
    articulation->active.set(true);
    articulation->select();
}

void QvInstrumentModel::onArticulationActivation(QvArticulationModel* activated)
{
    if (switchMode.equals(QvArticulationSwitchMode::MONO))
        deactivateAllBut(articulations, activated);
}

void QvInstrumentModel::onPolyMapPresetActivation(QvPolyMapPresetModel* activated)
{
    if (switchMode.equals(QvArticulationSwitchMode::MONO))
        deactivateAllBut(polyMapPresets, activated);
}

void QvInstrumentModel::onArticulationActivationsChanged(bool)
{
    // Do this before the listeners are notified, because notes may arrive while the listeners run.
    midi->legatoLine.followActivations();
    remapKeyRange();
    if (switchMode.equals(QvArticulationSwitchMode::POLY))
        updatePolyMap();
    activationsListeners.notify();
}

void QvInstrumentModel::setTranspositionExt(int value)
{
    transposition.store(value);
    remapKeyRange();
}

void QvInstrumentModel::remapKeyRange()
{
    {
        // Create these lists before you lock the mutex, so that they are destroyed after it has been unlocked. They may
        // contain the last reference to an articulation, which is then destroyed too. This must not happen while the
        // mutex is locked.
        const auto ownArticulations = articulations.snapshot();
        const auto presets = polyMapPresets.snapshot();
        const std::lock_guard lock(keyRangeMutex);

        KeySet active, all;
        const auto include = [&](const auto& child)
        {
            const KeySet keys = child->getUntransposedKeyRangeBitmap();
            all |= keys;
            if (child->active.get())
                active |= keys;
        };
        std::ranges::for_each(ownArticulations, include);
        std::ranges::for_each(presets, include);

        const int semitones = transposition.get();
        keyRanges.store({untranspose(active, semitones), untranspose(all, semitones), active});
    }
    keyRangeListeners.notify();
}

void QvInstrumentModel::updatePolyMap()
{
    if (!initLock)
        QvPolyMapAxis(articulations, polyMapPerformanceMode.get(), polyMapTrackingType.get()).update(false);
}

void QvInstrumentModel::updatePolyMapZoneRangeValues(bool recomputeFromValues)
{
    QvPolyMapAxis(articulations, polyMapPerformanceMode.get(), polyMapTrackingType.get())
        .updateZoneRanges(recomputeFromValues);
}

void QvInstrumentModel::setPolyMapPerformanceModeExt(QvPolyMapPerformanceMode mode)
{
    polyMapPerformanceMode.store(mode);
    updatePolyMap();
}

void QvInstrumentModel::setPolyMapTrackingTypeExt(QvPolyMapTrackingType type)
{
    polyMapTrackingType.store(type);
    updatePolyMap();
}

} // namespace Sampler
