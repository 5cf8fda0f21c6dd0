// Everything that the models have told a patch.

#pragma once

#include "QvBackend/Patch/QvArticulationSwitching.h"
#include "QvBackend/Patch/QvPatchElements.h"
#include "QvBackend/Patch/QvPolyMapZoneRange.h"

#include <bitset>

namespace Sampler
{

/// A deployment is made from these alone. Volumes are in dB and times in milliseconds. A "defined" value is what the
/// patch's SFZ text contains already. A value for which QvPatch has a setter ending in Ext is written through that.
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
    /// Only a patch in a cluster can be stretched.
    bool isKeptFromStretching() const
    {
        return articulationPatchClusterIndex.get() != 0 && !hasAutoTempo() && !articulationSyncToHost.get() &&
               !instrumentSyncToHost.get();
    }

    // The instance
    Property<std::uint32_t> dynamicXFadeCC{11}, velCCXFade{1};
    /// Hz.
    Property<double> masterTune{440.0};

    // The instrument
    Property<std::string> instrumentId, instrumentTitle;
    Property<int> instrumentMIDIChannel;
    Property<bool> instrumentOmniMode;
    Property<float> instrumentVolume;
    Property<bool> instrumentMute, instrumentSolo, instrumentMutedBySolo;
    Property<QvArticulationSwitchMode> instrumentSwitchMode{QvArticulationSwitchMode::MONO};
    Property<int> instrumentVariationCC{4};
    Property<bool> instrumentSyncToHost, instrumentLockToBeat, instrumentAutoTempo;
    Property<int> instrumentTempoIndex{2};
    Property<float> instrumentTempoMultiplier{1.0f};

    // The microphone position
    Property<std::string> micPositionId, micPositionTitle;
    Property<bool> micPositionEnabled{true};
    Property<float> micPositionVolume, micPositionDefinedVolume, micPositionBalance, micPositionDefinedBalance;
    Property<bool> micPositionMute, micPositionSolo, micPositionMutedBySolo;
    Property<int> micPositionOutputBusIndex;
    Property<float> adaptiveLegatoAmplitudeLoTime{40.0f}, adaptiveLegatoAmplitudeHiTime{800.0f};
    Property<float> adaptiveLegatoOffsetLoTime{40.0f}, adaptiveLegatoOffsetHiTime{500.0f};

    // The articulation
    Property<std::string> articulationId, articulationTitle;
    Property<bool> articulationEnabled{true}, articulationActive;
    Property<float> articulationVolume;
    Property<int> articulationKeyRangeLow, articulationKeyRangeHigh;
    Property<int> articulationDefinedKeyRangeLow, articulationDefinedKeyRangeHigh;
    /// Counted as they sound, like the key range.
    Property<std::bitset<128>> articulationKeyRangeExclusions;
    Property<int> articulationTransposition;
    Property<int> articulationSoftVoiceLimit{96};
    Property<float> articulationSoftVoiceFadeOutTime{300.01f};
    Property<int> variationCCValue;
    Property<bool> isInPolyMap;
    Property<QvPolyMapZoneRange> polyMapZoneRange;

    // Its main options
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

    // Its tempo
    Property<bool> articulationTempoSync, articulationSyncToHost, articulationLockToBeat, articulationAutoTempo;
    Property<int> articulationPatchClusterIndex;

    // Its dynamics
    Property<bool> articulationNiente, articulationSoftLowLayer, articulationConSordino, articulationCutOffFilter;
    Property<float> articulationFilterRange, articulationVolumeRange;
    ElementList<QvPatchDynamicLayer> dynamicLayers;
    ElementList<QvPatchConSordinoBand> conSordinoBands;

    // Its round robins
    Property<bool> articulationCanUseSyllableRR, articulationNeighborRoundRobin, articulationRandomRoundRobin;
    Property<bool> articulationSyllableRoundRobin, articulationNewNoteResets;
    Property<float> articulationResetAfterMS;
    ElementList<QvPatchRoundRobin> roundRobins;

    // Its envelope
    Property<float> articulationADHSRFilterAttack{5.0f}, articulationADHSRFilterAttackSlope{0.5f};
    Property<float> articulationADHSRFilterRelease{2700.0f}, articulationADHSRFilterReleaseSlope{0.5f};

    // Its legato
    Property<bool> articulationLegato, articulationCanUseAdaptiveLegato;
    Property<float> articulationLegatoVolume, articulationLegatoReleaseVolume, articulationLegatoReleaseVolumeRange;
    Property<int> articulationLegatoSecondLongNoteStartOffset;
    ElementList<QvPatchLegatoZoneTypeFeature> legatoZoneTypeFeatures;
    ElementList<QvPatchLegatoSpeedZone> legatoSpeedZones;
    ElementList<QvPatchLegatoVelocityZone> legatoVelocityZones;
    ElementList<QvPatchLegatoZone> legatoZones;
};

} // namespace Sampler
