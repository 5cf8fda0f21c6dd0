#include "QvBackend/Articulation/QvArticulationModel.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Strings/StringUtils.h"

namespace Sampler
{

namespace
{

constexpr int highestKey = numberOfKeys - 1;

} // namespace

QvArticulationModel::QvArticulationModel(juce::UndoManager& instanceUndoManager, QvModelBubblingNode* parentNode,
                                         QvPatchContainer& container)
    : Undoable(instanceUndoManager),
      QvModelBubblingNode(parentNode),
      QvSharedSort(Kind::articulation),
      instanceId(StringUtils::generateUUID()),
      patchSet(container, std::bind_front(&QvArticulationModel::patchSelector, this)),
      patchRemovals(patchSet.patchRemoved, createListener(this, &QvArticulationModel::stopListeningToPreloads))
{
}

QvArticulationModel::~QvArticulationModel()
{
    removePreloadStageListeners();
    runGuarded("Articulation", "Could not unload an articulation.", [this] { patchSet.removePatchesFromContainer(); });
}

int QvArticulationModel::getFirstDeployedPatchIndex() const
{
    for (const auto& patch : patchSet.snapshot())
        if (const int index = patch->getPatchIndex(); index >= 0)
            return index;
    return -1;
}

KeySet QvArticulationModel::getKeyRangeBitmap() const
{
    return makeKeyRange(keyRangeLow.get(), keyRangeHigh.get()) & ~keyRangeExclusions.get();
}

KeySet QvArticulationModel::getUntransposedKeyRangeBitmap() const
{
    return untranspose(getKeyRangeBitmap(), transposition.get());
}

void QvArticulationModel::setActiveExt(bool value)
{
    active.store(value);
    if (value)
        onArticulationActivation(this);
    onArticulationActivationsChanged(false);
}

void QvArticulationModel::applyActive(bool value)
{
    // The events run the performance page's sections, and notes go on arriving meanwhile.
    pushCurrentActive();
    setActiveExt(value);
    pushCurrentActive();
}

void QvArticulationModel::setKeyRangeLowExt(int value)
{
    if (storeKeyRangeEnd(keyRangeLow, lockedKeyRangeLow, value))
        keyRangeLow.notify();
}

void QvArticulationModel::setKeyRangeHighExt(int value)
{
    if (storeKeyRangeEnd(keyRangeHigh, lockedKeyRangeHigh, value))
        keyRangeHigh.notify();
}

void QvArticulationModel::applyKeyRangeLow(int value)
{
    storeKeyRangeEnd(keyRangeLow, lockedKeyRangeLow, value);
    pushKeyRangeLow(value);
}

void QvArticulationModel::applyKeyRangeHigh(int value)
{
    storeKeyRangeEnd(keyRangeHigh, lockedKeyRangeHigh, value);
    pushKeyRangeHigh(value);
}

void QvArticulationModel::applyKeyRangeExclusions(const KeySet& keys)
{
    onArticulationKeyRangeChanged();
    pushKeyRangeExclusions(keys);
}

bool QvArticulationModel::storeKeyRangeEnd(Property<int>& end, int lockedValue, int value)
{
    if (keyRangeLocked.get())
    {
        end.store(lockedValue);
        return false;
    }
    end.store(std::clamp(value, 0, highestKey));
    onArticulationKeyRangeChanged();
    return true;
}

void QvArticulationModel::rememberLockedKeyRange()
{
    lockedKeyRangeLow = keyRangeLow.get();
    lockedKeyRangeHigh = keyRangeHigh.get();
}

void QvArticulationModel::setTranspositionExt(int value)
{
    storeTransposition(value);
    transposition.notify();
}

void QvArticulationModel::applyTransposition(int value)
{
    storeTransposition(value);
    pushTransposition(value);
}

void QvArticulationModel::storeTransposition(int value)
{
    transposition.store(std::clamp(value, -highestKey, highestKey));
    onArticulationTranspositionChanged();
}

void QvArticulationModel::setTempoSyncExt(bool value)
{
    tempoSync.store(value);
    tempoSync.notify();
}

void QvArticulationModel::setIsInPolyMapNoNotification(bool value)
{
    isInPolyMap.store(value);
    pushIsInPolyMap(value);
}

void QvArticulationModel::setVariationCCValueFromMidiEvent(int value, int sampleOffset)
{
    variationCCValue.store(value);
    for (const auto& patch : patchSet.snapshot())
        patch->setVariationCCValueFromMidiEvent(value, sampleOffset);
}

std::shared_ptr<QvVariationModel> QvArticulationModel::addVariation()
{
    return variations.add(std::make_shared<QvVariationModel>());
}

void QvArticulationModel::resetVariations()
{
    for (const auto& variation : variations.snapshot())
        variation->reset();
    variations.reset();
}

void QvArticulationModel::defineZoneFeatureFilePath(const std::string& micPositionId, int zoneTypeId,
                                                    const std::string& path)
{
    zoneFeatureFileMap->setFeatureDefinition(micPositionId, zoneTypeId, path);
}

void QvArticulationModel::reset()
{
    const RedeployBatch batch;
    removePreloadStageListeners();
    resetAll(id, active, title, enabled, volume, keyRangeLow, definedKeyRangeLow, keyRangeHigh, definedKeyRangeHigh,
             keyRangeExclusions, keyRangeLocked, transposition, softVoiceLimit, softVoiceFadeOutTime, variationCCValue);
    tempoSettings.reset();
    tempoSync.reset();
    mainOptions.reset();
    roundRobinOptions.reset();
    dynamicsOptions.reset();
    envelopeOptions.reset();
    legatoOptions.reset();
    activeVariationIndex.reset();
    resetVariations();
    resetAll(autoSustainMute, patchClusterIndex);
    // Copies share the map, and must keep their files.
    zoneFeatureFileMap = std::make_shared<QvDefinitionFileMap>();
}

void QvArticulationModel::copySettingsTo(QvArticulationModel& target, const std::string& newId,
                                         const std::string& newTitle) const
{
    using Self = QvArticulationModel;
    const RedeployBatch batch;
    target.id.set(newId);
    target.title.set(newTitle);
    copyProperties(*this, target, &Self::enabled, &Self::volume, &Self::keyRangeLow, &Self::definedKeyRangeLow,
                   &Self::keyRangeHigh, &Self::definedKeyRangeHigh, &Self::tempoSync, &Self::keyRangeExclusions,
                   &Self::keyRangeLocked, &Self::softVoiceLimit, &Self::softVoiceFadeOutTime);
    resetAll(target.selected, target.active);

    tempoSettings.copySettingsTo(target.tempoSettings);
    mainOptions.copySettingsTo(target.mainOptions);
    roundRobinOptions.copySettingsTo(target.roundRobinOptions);
    dynamicsOptions.copySettingsTo(target.dynamicsOptions);
    envelopeOptions.copySettingsTo(target.envelopeOptions);
    legatoOptions.copySettingsTo(target.legatoOptions);

    target.variationCCValue.set(variationCCValue.get());
    for (const auto& variation : variations.snapshot())
        variation->copySettingsTo(*target.addVariation());
    target.activeVariationIndex.set(activeVariationIndex.get());
    target.zoneFeatureFileMap = zoneFeatureFileMap;
}

void QvArticulationModel::removePreloadStageListeners()
{
    for (const auto& patch : patchSet.snapshot())
        stopListeningToPreloads(patch);
}

void QvArticulationModel::stopListeningToPreloads(const std::shared_ptr<QvPatch>& patch)
{
    patch->preloadStage.remove(this, &QvArticulationModel::onPreloadStageChanged);
}

void QvArticulationModel::onPreloadStageChanged()
{
    const auto isPreloaded = [](const auto& patch) { return patch->preloadStage.equals(PreloadStage::Done); };
    if (std::ranges::all_of(patchSet.snapshot(), isPreloaded))
        return;
    preloadInitiated.set(true);
    onPreloadInitiated(this);
}

void QvArticulationModel::onArticulationSwitchChangedInternal()
{
    updateChildSwitchValue();
    onArticulationSwitchChanged();
}

} // namespace Sampler
