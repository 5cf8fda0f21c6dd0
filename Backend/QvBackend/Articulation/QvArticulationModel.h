// One playing technique of an instrument.

#pragma once

#include "QvBackend/Articulation/Legato/QvLegatoOptionsModel.h"
#include "QvBackend/Articulation/Options/QvDynamicsOptionsModel.h"
#include "QvBackend/Articulation/Options/QvEnvelopeOptionsModel.h"
#include "QvBackend/Articulation/Options/QvMainOptionsModel.h"
#include "QvBackend/Articulation/Options/QvRoundRobinOptionsModel.h"
#include "QvBackend/Articulation/Options/QvTempoSettingsModel.h"
#include "QvBackend/Articulation/Options/QvVariationModel.h"
#include "QvBackend/ModelTree/QvSharedSort.h"

namespace Sampler
{

/// It plays nothing itself: it has one patch for each microphone position and pushes its settings into them. An engine
/// error leaves a setter with the value stored and the listeners untold.
///
/// Message thread. The audio thread may read every scalar, and set `active`, `autoSustainMute`, the variation value,
/// the place in a poly map and the main options' `purge`.
class QvArticulationModel : public Model,
                            public Undoable,
                            public std::enable_shared_from_this<QvArticulationModel>,
                            public QvModelBubblingNode,
                            public QvSharedSort
{
public:
    QvArticulationModel(juce::UndoManager& instanceUndoManager, QvModelBubblingNode* parentNode,
                        QvPatchContainer& container);
    /// Removes its patches from the container.
    ~QvArticulationModel() override;

    /// New for every object, so that a copy never shares patches with its source.
    const std::string instanceId;
    QvPatchSet patchSet;

    /// The library's key for the articulation.
    Property<std::string> id{{}, [this](const std::string& value) { pushId(value); }};
    Property<std::string> title{{}, [this](const std::string& value) { pushTitle(value); }};
    Property<bool> enabled{true, [this](bool value) { pushEnabled(value); }};
    Property<bool> active{false, [this](bool value) { applyActive(value); }};
    Property<bool> selected;
    /// dB.
    Property<float> volume{0.0f, [this](float value) { pushVolume(value); }};

    // Setting one of these three stores what its Ext setter accepts, while the patches get the value as it was given.
    Property<int> keyRangeLow{0, [this](int value) { applyKeyRangeLow(value); }};
    Property<int> keyRangeHigh{0, [this](int value) { applyKeyRangeHigh(value); }};
    Property<int> transposition{0, [this](int value) { applyTransposition(value); }};
    Property<int> definedKeyRangeLow{0, [this](int value) { pushDefinedKeyRangeLow(value); }};
    Property<int> definedKeyRangeHigh{0, [this](int value) { pushDefinedKeyRangeHigh(value); }};
    Property<KeySet> keyRangeExclusions{{}, [this](const KeySet& keys) { applyKeyRangeExclusions(keys); }};
    /// Holds the key range as it is at this moment: set it last.
    Property<bool> keyRangeLocked{false, [this](bool) { rememberLockedKeyRange(); }};

    Property<bool> tempoSync{false, [this](bool value) { pushTempoSync(value); }};
    /// Given by the instrument to a tempo-synced articulation; 0 is none.
    Property<int> patchClusterIndex{0, [this](int value) { pushPatchClusterIndex(value); }};
    Property<bool> autoSustainMute{false, [this](bool value) { pushAutoSustainMute(value); }};
    Property<int> softVoiceLimit{96, [this](int value) { pushSoftVoiceLimit(value); }};
    /// Milliseconds.
    Property<float> softVoiceFadeOutTime{300.01f, [this](float value) { pushSoftVoiceFadeOutTime(value); }};

    Property<int> variationCCValue{0, [this](int value) { pushVariationCCValue(value); }};
    Property<int> activeVariationIndex;
    ElementList<QvVariationModel> variations;

    Property<bool> isInPolyMap{false, [this](bool value) { pushIsInPolyMap(value); }};
    Property<QvPolyMapZoneRange> polyMapZoneRange{{}, [this](const auto& value) { pushPolyMapZoneRange(value); }};

    /// Raised while a patch preloads; the view that shows the progress lowers it.
    Property<bool> preloadInitiated;

    QvTempoSettingsModel tempoSettings{patchSet};
    QvMainOptionsModel mainOptions{this, patchSet};
    QvRoundRobinOptionsModel roundRobinOptions{getUndoManager(), patchSet};
    QvDynamicsOptionsModel dynamicsOptions{patchSet};
    QvEnvelopeOptionsModel envelopeOptions{patchSet};
    QvLegatoOptionsModel legatoOptions{patchSet};

    const std::string& getInstanceId() const { return instanceId; }
    bool patchSelector(const QvPatch& patch) const { return patch.hasArticulationInstanceId(instanceId); }
    /// -1 when no patch is deployed.
    int getFirstDeployedPatchIndex() const;

    /// The key range without its exclusions.
    KeySet getKeyRangeBitmap() const;
    /// The keys that have to be pressed for it under the articulation's transposition.
    KeySet getUntransposedKeyRangeBitmap() const;

    /// Stores and raises the activation events. Neither pushes nor notifies.
    void setActiveExt(bool value);
    // These clamp, raise their event and notify, but don't push. A locked key range stays as it is.
    void setKeyRangeLowExt(int value);
    void setKeyRangeHighExt(int value);
    void setTranspositionExt(int value);
    void setTempoSyncExt(bool value);
    void setActiveNoNotification(bool value) { active.store(value); }
    void setIsInPolyMapNoNotification(bool value);
    /// Reaches every patch, changed or not, and notifies nobody.
    void setVariationCCValueFromMidiEvent(int value, int sampleOffset);

    // These only ask the models above.
    void select() { onArticulationSelection(this); }
    void deselect() { onArticulationDeselection(this); }
    void selectExtendActive() { onArticulationSelectionExtendActive(this); }
    void selectExtendActiveRange() { onArticulationSelectionExtendActiveRange(this); }

    std::shared_ptr<QvVariationModel> addVariation();
    void resetVariations();

    void defineZoneFeatureFilePath(const std::string& micPositionId, int zoneTypeId, const std::string& path);
    const std::shared_ptr<QvDefinitionFileMap>& getZoneFeatureFileMap() const { return zoneFeatureFileMap; }

    /// Keeps the selection and the place in a poly map.
    void reset();
    /// Writes everything into the patches and listens to their preloading. Not for the audio thread.
    void push();
    /// Audio thread: writes what a poly map can change, which is `active`, `isInPolyMap` and the zone.
    void pushPolyMapPlace() const;

    /// The target ends up inactive and unselected, shares the feature files, and keeps its own transposition.
    void copySettingsTo(QvArticulationModel& target, const std::string& newId, const std::string& newTitle) const;
    void copySettingsTo(QvArticulationModel& target) const { copySettingsTo(target, id.get(), title.get()); }

    void removePreloadStageListeners();
    void onPreloadStageChanged();

    void updateChildSwitchValue() { sortValue = mainOptions.switchValue.get(); }
    void onArticulationSwitchChangedInternal() override;

    void pushId(const std::string& value) const;
    void pushTitle(const std::string& value) const;
    void pushEnabled(bool value) const;
    void pushActive(bool value) const;
    void pushVolume(float value) const;
    void pushKeyRangeLow(int value) const;
    void pushKeyRangeHigh(int value) const;
    void pushKeyRangeExclusions(const KeySet& keys) const;
    void pushDefinedKeyRangeLow(int value) const;
    void pushDefinedKeyRangeHigh(int value) const;
    void pushTransposition(int value) const;
    void pushTempoSync(bool value) const;
    void pushPatchClusterIndex(int value) const;
    void pushAutoSustainMute(bool value) const;
    void pushSoftVoiceLimit(int value) const;
    void pushSoftVoiceFadeOutTime(float value) const;
    void pushVariationCCValue(int value) const;
    void pushIsInPolyMap(bool value) const;
    void pushPolyMapZoneRange(const QvPolyMapZoneRange& value) const;

private:
    void applyActive(bool value);
    void applyKeyRangeLow(int value);
    void applyKeyRangeHigh(int value);
    void applyKeyRangeExclusions(const KeySet& keys);
    void applyTransposition(int value);
    /// False when the range is locked.
    bool storeKeyRangeEnd(Property<int>& end, int lockedValue, int value);
    void storeTransposition(int value);
    void rememberLockedKeyRange();
    void pushSettings() const;
    void pushCurrentActive() const;
    void stopListeningToPreloads(const std::shared_ptr<QvPatch>& patch);

    // A property stores before its effect runs, so a locked range is put back from these.
    int lockedKeyRangeLow = 0;
    int lockedKeyRangeHigh = 0;
    std::shared_ptr<QvDefinitionFileMap> zoneFeatureFileMap = std::make_shared<QvDefinitionFileMap>();
    Subscription patchRemovals;
};

} // namespace Sampler
