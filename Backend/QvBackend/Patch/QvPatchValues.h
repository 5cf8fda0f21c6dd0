// All settings of a patch. The models write their values here.

#pragma once

#include "QvBackend/Patch/QvArticulationSwitching.h"
#include "QvBackend/Patch/QvPatchElements.h"
#include "QvBackend/Patch/QvPolyMapZoneRange.h"

#include <bitset>

namespace Sampler
{

/// Volumes are in dB, and times in milliseconds. To change a value, use the function of QvPatch whose name ends in
/// `Ext`, if there is one. It also updates the engine.
///
/// Values with "Defined" in their names describe the SFZ file before the user changes any settings. For example,
/// `articulationDefinedXFade` is true if the file contains crossfades, and `articulationXFade` is true if the user
/// wants to hear crossfades.
struct QvPatchValues
{
    bool locksToBeat() const
    {
        return articulationTempoSync.get() && (instrumentLockToBeat.get() || articulationLockToBeat.get());
    }
    bool hasAutoTempo() const
    {
        return articulationTempoSync.get() && (instrumentAutoTempo.get() || articulationAutoTempo.get());
    }
    /// Returns true if the engine could stretch the samples to the tempo, but the settings turn this off. Returns false
    /// for patches that aren't in a cluster (see ModelingEngine.h). The engine never stretches them, so there is
    /// nothing to turn off.
    bool isStretchingDisabled() const
    {
        return articulationPatchClusterIndex.get() != 0 && !hasAutoTempo() && !articulationSyncToHost.get() &&
               !instrumentSyncToHost.get();
    }

    // These three settings are the same for all instruments of the player.
    Property<std::uint32_t> dynamicXFadeCC{11}, velCCXFade{1};
    /// In Hz.
    Property<double> masterTune{440.0};

    Property<std::string> instrumentId, instrumentTitle, instrumentPerformanceType;
    Property<int> instrumentMIDIChannel;
    Property<bool> instrumentOmniMode;
    Property<float> instrumentVolume;
    Property<bool> instrumentMute, instrumentSolo, instrumentMutedBySolo;
    Property<QvArticulationSwitchMode> instrumentSwitchMode{QvArticulationSwitchMode::MONO};
    Property<int> instrumentVariationCC{4};
    Property<bool> instrumentSyncToHost, instrumentLockToBeat, instrumentAutoTempo;
    Property<int> instrumentTempoIndex{2};
    Property<float> instrumentTempoMultiplier{1.0f};

    Property<std::string> micPositionId, micPositionTitle;
    Property<bool> micPositionEnabled{true};
    Property<float> micPositionVolume, micPositionDefinedVolume, micPositionBalance, micPositionDefinedBalance;
    Property<bool> micPositionMute, micPositionSolo, micPositionMutedBySolo;
    Property<int> micPositionOutputBusIndex;
    Property<float> adaptiveLegatoAmplitudeLoTime{40.0f}, adaptiveLegatoAmplitudeHiTime{800.0f};
    Property<float> adaptiveLegatoOffsetLoTime{40.0f}, adaptiveLegatoOffsetHiTime{500.0f};

    Property<std::string> articulationId, articulationTitle;
    Property<bool> articulationEnabled{true}, articulationActive;
    Property<float> articulationVolume;
    Property<int> articulationKeyRangeLow, articulationKeyRangeHigh;
    Property<int> articulationDefinedKeyRangeLow, articulationDefinedKeyRangeHigh;
    /// Like the key range, this refers to the notes that are heard, not to the keys that are pressed.
    Property<std::bitset<128>> articulationKeyRangeExclusions;
    Property<int> articulationTransposition;
    Property<int> articulationSoftVoiceLimit{96};
    Property<float> articulationSoftVoiceFadeOutTime{300.01f};
    Property<int> variationCCValue;
    Property<bool> isInPolyMap;
    Property<QvPolyMapZoneRange> polyMapZoneRange;

    Property<bool> articulationPurge;
    Property<bool> articulationReleases{true}, articulationDefinedReleases{true};
    Property<float> articulationReleaseVolume, articulationDefinedReleaseVolume;
    Property<bool> articulationHasAlternativeRelease;
    Property<int> articulationAlternativeReleaseCC{30};
    Property<bool> articulationSustainPedalEnabled{true};
    Property<bool> articulationModWheelControl, articulationDefinedModWheelControl;
    Property<bool> articulationXFade, articulationDefinedXFade;
    Property<bool> articulationAutoSustain, articulationAutoSustainMute;
    Property<float> articulationTimestretch;

    Property<bool> articulationTempoSync, articulationSyncToHost, articulationLockToBeat, articulationAutoTempo;
    Property<int> articulationPatchClusterIndex;

    Property<bool> articulationNiente, articulationSoftLowLayer, articulationConSordino, articulationCutOffFilter;
    Property<float> articulationFilterRange, articulationVolumeRange;
    ElementList<QvPatchDynamicLayer> dynamicLayers;
    ElementList<QvPatchConSordinoBand> conSordinoBands;

    Property<bool> articulationCanUseSyllableRR, articulationNeighborRoundRobin, articulationRandomRoundRobin;
    Property<bool> articulationSyllableRoundRobin, articulationNewNoteResets;
    Property<float> articulationResetAfterMS;
    ElementList<QvPatchRoundRobin> roundRobins;

    Property<float> articulationADHSRFilterAttack{5.0f}, articulationADHSRFilterAttackSlope{0.5f};
    Property<float> articulationADHSRFilterRelease{2700.0f}, articulationADHSRFilterReleaseSlope{0.5f};

    Property<bool> articulationLegato, articulationCanUseAdaptiveLegato;
    Property<float> articulationLegatoVolume, articulationLegatoReleaseVolume, articulationLegatoReleaseVolumeRange;
    Property<int> articulationLegatoSecondLongNoteStartOffset;
    ElementList<QvPatchLegatoZoneTypeFeature> legatoZoneTypeFeatures;
    ElementList<QvPatchLegatoSpeedZone> legatoSpeedZones;
    ElementList<QvPatchLegatoVelocityZone> legatoVelocityZones;
    ElementList<QvPatchLegatoZone> legatoZones;
};

} // namespace Sampler
