// The engine patch of one articulation at one microphone position.

#pragma once

#include "PatchPreloadEntry.h"
#include "QvBackend/Patch/Patch.h"
#include "QvBackend/Patch/QvDefinitionFileMap.h"
#include "QvBackend/Patch/QvPatchValues.h"

#include <set>

namespace Sampler
{

class QvPatchContainer;

enum class PreloadStage
{
    None,
    Queued,
    Generating,
    PreloadingFiles,
    Done
};

/// Setters ending in Ext store a value and take it to the engine when the patch is deployed. They neither compare nor
/// notify: QvPatchSet::push does both.
class QvPatch : public Patch, public QvPatchValues
{
public:
    QvPatch(QvPatchContainer& owner, std::string instrumentInstance, std::string articulationInstance,
            std::string micPositionInstance, std::shared_ptr<QvDefinitionFileMap> patchFiles,
            std::shared_ptr<QvDefinitionFileMap> featureFiles);

    bool hasKey(const std::string& instrument, const std::string& articulation, const std::string& micPosition) const
    {
        return hasArticulationInstanceId(articulation) && hasMicPositionInstanceId(micPosition) &&
               hasInstrumentInstanceId(instrument);
    }
    bool hasInstrumentInstanceId(const std::string& id) const { return instrumentInstanceId == id; }
    bool hasArticulationInstanceId(const std::string& id) const { return articulationInstanceId == id; }
    bool hasMicPositionInstanceId(const std::string& id) const { return micPositionInstanceId == id; }

    /// Empty when the microphone position has no file for the articulation.
    std::string getPatchDefinitionFilename() const;
    bool isDeployable() const override;
    void redeploy() override;

    // These deploy or undeploy. On the audio thread a deployment is handed to the message thread.
    void setMicPositionEnabledExt(bool value);
    void setArticulationEnabledExt(bool value);
    void setArticulationPurgeExt(bool value);

    // These are heard at once.
    void setMasterTuneExt(double value);
    void setInstrumentMIDIChannelExt(int value);
    void setInstrumentOmniModeExt(bool value);
    void setInstrumentVolumeExt(float value);
    void setInstrumentMuteExt(bool value);
    void setInstrumentMutedBySoloExt(bool value);
    void setMicPositionVolumeExt(float value);
    void setMicPositionBalanceExt(float value);
    void setMicPositionMuteExt(bool value);
    void setMicPositionMutedBySoloExt(bool value);
    void setMicPositionOutputBusIndexExt(int value);
    void setArticulationActiveExt(bool value);
    void setArticulationVolumeExt(float value);
    void setArticulationSoftVoiceLimitExt(int value);
    void setArticulationSoftVoiceFadeOutTimeExt(float value);
    void setArticulationSustainPedalEnabledExt(bool value);
    void setArticulationAutoSustainExt(bool value);
    void setArticulationAutoSustainMuteExt(bool value);
    void setArticulationConSordinoExt(bool value);
    void setArticulationVolumeRangeExt(float value);
    void setArticulationRandomRoundRobinExt(bool value);
    void setArticulationSyllableRoundRobinExt(bool value);
    void setArticulationNewNoteResetsExt(bool value);
    void setArticulationResetAfterMSExt(float value);
    void setVariationCCValueFromMidiEvent(int value, int sampleOffset);

    // These redeploy.
    void setInstrumentTempoIndexExt(int value);
    void setInstrumentVariationCCExt(int value);
    void setArticulationKeyRangeLowExt(int value);
    void setArticulationKeyRangeHighExt(int value);
    void setArticulationTranspositionExt(int value);
    void setArticulationPatchClusterIndexExt(int value);
    void setIsInPolyMapExt(bool value);
    void setArticulationReleasesExt(bool value);
    void setArticulationReleaseVolumeExt(float value);
    void setArticulationModWheelControlExt(bool value);
    void setArticulationXFadeExt(bool value);
    void setArticulationTimestretchExt(float value);
    void setArticulationSyncToHostExt(bool value);
    void setArticulationNienteExt(bool value);
    void setArticulationSoftLowLayerExt(bool value);
    void setArticulationCutOffFilterExt(bool value);
    void setArticulationFilterRangeExt(float value);
    void setArticulationNeighborRoundRobinExt(bool value);
    void setArticulationADHSRFilterAttackExt(float value);
    void setArticulationADHSRFilterAttackSlopeExt(float value);
    void setArticulationADHSRFilterReleaseExt(float value);
    void setArticulationADHSRFilterReleaseSlopeExt(float value);
    void setArticulationLegatoExt(bool value);
    void setArticulationLegatoVolumeExt(float value);
    void setArticulationLegatoReleaseVolumeExt(float value);
    void setArticulationLegatoReleaseVolumeRangeExt(float value);
    void setArticulationLegatoSecondLongNoteStartOffsetExt(int value);
    void setDynamicXFadeCCExt(std::uint32_t value);
    void setVelCCXFadeExt(std::uint32_t value);
    /// Compares and notifies by itself.
    void setPolyMapZoneRange(const QvPolyMapZoneRange& range);

    // These redeploy when what the instrument and the articulation ask for together changes.
    void setInstrumentLockToBeatExt(bool value);
    void setInstrumentAutoTempoExt(bool value);
    void setArticulationLockToBeatExt(bool value);
    void setArticulationAutoTempoExt(bool value);

    // These only store.
    void setInstrumentSoloExt(bool value);
    void setMicPositionSoloExt(bool value);
    void setArticulationTempoSyncExt(bool value);

    std::shared_ptr<QvPatchRoundRobin> addRoundRobin();
    std::shared_ptr<QvPatchDynamicLayer> addDynamicLayer();
    std::shared_ptr<QvPatchConSordinoBand> addConSordinoBand();
    std::shared_ptr<QvPatchLegatoZoneTypeFeature> addLegatoZoneTypeFeature();
    std::shared_ptr<QvPatchLegatoSpeedZone> addLegatoSpeedZone();
    std::shared_ptr<QvPatchLegatoVelocityZone> addLegatoVelocityZone();
    std::shared_ptr<QvPatchLegatoZone> addLegatoZone();

    void resetRoundRobins();
    void resetDynamicLayers();
    void resetLegatoZoneTypeFeatures();
    void resetLegatoSpeedZones();
    void resetLegatoVelocityZones();
    void resetLegatoZones();

    void setPatchOutputBus();
    void setPatchConSordino();
    void resetRoundRobinCounter();

    /// Audio thread: reads the level that the patch gives out now, for getAmplitudeEnvelope().
    void updateAmplitudeEnvelope();
    double getAmplitudeEnvelope() const { return amplitudeEnvelope; }

    /// Written by the preloader.
    Property<PreloadStage> preloadStage;
    /// The caller holds the bridge's writer lock, and the patch is deployed.
    std::set<PatchPreloadEntry> getSuggestedPreloads(double seconds) const;
    /// Whether the last deployment needs other samples in memory than the one before.
    bool hasDeployedConfigurationChanged() const { return deployedConfigurationChanged; }

private:
    QvPatchContainer& container;
    const std::string instrumentInstanceId, articulationInstanceId, micPositionInstanceId;
    const std::shared_ptr<QvDefinitionFileMap> patchDefinitions, featureDefinitions;
    std::atomic<double> amplitudeEnvelope{0.0};
    std::atomic<bool> deployedConfigurationChanged{false};
};

} // namespace Sampler
