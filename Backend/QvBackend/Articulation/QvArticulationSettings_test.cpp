// Tests all settings of an articulation that also exist in its patches: whether they reach existing patches, new
// patches and copies of the articulation, and whether reset() restores their initial values.

#include "QvBackend/Articulation/testing/ModelFixture.h"

namespace Sampler
{

namespace
{

using Articulation = QvArticulationModel;

// One row of the table below. The two functions hide the type of the property, so that texts,
// numbers, flags and key sets fit into the same vector. `change` sets the tested value in an
// articulation, and `hasArrived` tells whether a patch holds exactly this value.
struct Setting
{
    std::string name;
    std::function<void(Articulation&)> change;
    std::function<bool(const QvPatch&)> hasArrived;
    bool isCopied, isReset;
};

// Separate bits, so that a row can combine them: notCopied | notReset is 3 and switches off both
// expectations.
enum Exceptions
{
    notCopied = 1,
    notReset = 2
};

/// `select` is a function that returns the tested property of an articulation.
template <typename Select, typename T>
Setting makeSetting(const char* name, Select select, Property<T> QvPatchValues::*mirror, std::type_identity_t<T> value,
                    int exceptions = 0)
{
    // T comes from the mirror alone, because std::type_identity_t keeps the value out of the
    // deduction. So "staccato" converts to the std::string of the property. The lambdas capture by
    // copy, since they outlive this call. With the default of 0, both flags become true; with
    // notReset, only isCopied does.
    return {name, [=](Articulation& articulation) { select(articulation).set(value); },
            [=](const QvPatch& patch) { return (patch.*mirror).equals(value); }, !(exceptions & notCopied),
            !(exceptions & notReset)};
}

// Uses the path of the property twice: as text for the name, and in a function that returns the
// property by reference. Without `auto&`, set() would not act on the property of the articulation.
// The variable arguments are the value and, if needed, the exceptions. `mirror` has to be a member
// that QvPatch inherits from QvPatchValues, because a pointer to such a member has the type that
// makeSetting() expects.
#define SETTING(property, mirror, ...)                                                                                 \
    makeSetting(                                                                                                       \
        #property, [](Articulation & a) -> auto& { return a.property; }, &QvPatch::mirror, __VA_ARGS__)

// Each value must differ from the initial one, otherwise the test can't tell whether it has
// arrived: `enabled` is tested with false and `purge` with true. A setting that is mirrored in the
// patches needs a row here to be covered, with an exception if a copy or a reset leaves it alone.
const std::vector<Setting> settings{
    SETTING(id, articulationId, "staccato"),
    SETTING(title, articulationTitle, "Staccato"),
    SETTING(enabled, articulationEnabled, false),
    SETTING(active, articulationActive, true, notCopied),
    SETTING(volume, articulationVolume, -3.0f),
    SETTING(keyRangeLow, articulationKeyRangeLow, 30),
    SETTING(keyRangeHigh, articulationKeyRangeHigh, 60),
    SETTING(definedKeyRangeLow, articulationDefinedKeyRangeLow, 31),
    SETTING(definedKeyRangeHigh, articulationDefinedKeyRangeHigh, 59),
    SETTING(keyRangeExclusions, articulationKeyRangeExclusions, makeKeyRange(40, 42)),
    SETTING(transposition, articulationTransposition, 5),
    SETTING(tempoSync, articulationTempoSync, true),
    SETTING(patchClusterIndex, articulationPatchClusterIndex, 2, notCopied),
    SETTING(autoSustainMute, articulationAutoSustainMute, true, notCopied),
    SETTING(softVoiceLimit, articulationSoftVoiceLimit, 12),
    SETTING(softVoiceFadeOutTime, articulationSoftVoiceFadeOutTime, 50.0f),
    SETTING(variationCCValue, variationCCValue, 90),
    SETTING(isInPolyMap, isInPolyMap, true, notCopied | notReset),
    SETTING(polyMapZoneRange, polyMapZoneRange, QvPolyMapZoneRange{.from = 42}, notCopied | notReset),
    SETTING(tempoSettings.syncToHost, articulationSyncToHost, true),
    SETTING(tempoSettings.lockToBeat, articulationLockToBeat, true),
    SETTING(tempoSettings.autoTempo, articulationAutoTempo, true),
    SETTING(mainOptions.purge, articulationPurge, true),
    SETTING(mainOptions.releases, articulationReleases, false),
    SETTING(mainOptions.definedReleases, articulationDefinedReleases, false),
    SETTING(mainOptions.releaseVolume, articulationReleaseVolume, -6.0f),
    SETTING(mainOptions.definedReleaseVolume, articulationDefinedReleaseVolume, -4.0f),
    SETTING(mainOptions.hasAlternativeRelease, articulationHasAlternativeRelease, true, notReset),
    SETTING(mainOptions.alternativeReleaseCC, articulationAlternativeReleaseCC, 31, notReset),
    SETTING(mainOptions.xfade, articulationXFade, true),
    SETTING(mainOptions.definedXFade, articulationDefinedXFade, true),
    SETTING(mainOptions.modwheelControl, articulationModWheelControl, true),
    SETTING(mainOptions.definedModWheelControl, articulationDefinedModWheelControl, true),
    SETTING(mainOptions.timestretch, articulationTimestretch, 1.5f),
    SETTING(mainOptions.sustainPedalEnabled, articulationSustainPedalEnabled, false),
    SETTING(mainOptions.autoSustainEnabled, articulationAutoSustain, true),
    SETTING(roundRobinOptions.neighborRR, articulationNeighborRoundRobin, true),
    SETTING(roundRobinOptions.randomRR, articulationRandomRoundRobin, true),
    SETTING(roundRobinOptions.syllableRR, articulationSyllableRoundRobin, true),
    SETTING(roundRobinOptions.newNoteResets, articulationNewNoteResets, true),
    SETTING(roundRobinOptions.resetAfterMS, articulationResetAfterMS, 250.0f),
    SETTING(dynamicsOptions.niente, articulationNiente, true),
    SETTING(dynamicsOptions.softLowLayer, articulationSoftLowLayer, true),
    SETTING(dynamicsOptions.conSordino, articulationConSordino, true),
    SETTING(dynamicsOptions.cutOffFilter, articulationCutOffFilter, true),
    SETTING(dynamicsOptions.filterRange, articulationFilterRange, 0.25f),
    SETTING(dynamicsOptions.volumeRange, articulationVolumeRange, 0.5f),
    SETTING(envelopeOptions.adhsrFilterAttack, articulationADHSRFilterAttack, 250.0f),
    SETTING(envelopeOptions.adhsrFilterAttackSlope, articulationADHSRFilterAttackSlope, 0.1f),
    SETTING(envelopeOptions.adhsrFilterRelease, articulationADHSRFilterRelease, 100.0f),
    SETTING(envelopeOptions.adhsrFilterReleaseSlope, articulationADHSRFilterReleaseSlope, 0.9f),
    SETTING(legatoOptions.canUseAdaptiveLegato, articulationCanUseAdaptiveLegato, true),
    SETTING(legatoOptions.legato, articulationLegato, true),
    SETTING(legatoOptions.legatoVolume, articulationLegatoVolume, -1.0f),
    SETTING(legatoOptions.legatoReleaseVolume, articulationLegatoReleaseVolume, -2.0f),
    SETTING(legatoOptions.legatoReleaseVolumeRange, articulationLegatoReleaseVolumeRange, 3.0f),
    SETTING(legatoOptions.secondLongNoteStartOffset, articulationLegatoSecondLongNoteStartOffset, 80),
};

#undef SETTING

using ArticulationSettings = test::ModelFixture;

} // namespace

TEST_F(ArticulationSettings, ReachExistingAndNewPatchesAndCopiesAndCanBeReset)
{
    for (const auto& setting : settings)
    {
        // Adds the name of the setting to each failure, since all rows run through the same lines.
        SCOPED_TRACE(setting.name);
        // New objects for each row, so that no earlier setting, such as a purge, can influence the
        // next one.
        const auto source = makeArticulation();
        const auto copy = makeArticulation();
        const auto present = addPatch(*source);
        const auto ofCopy = addPatch(*copy);

        setting.change(*source);
        EXPECT_TRUE(setting.hasArrived(*present));
        // Shows that the tested value isn't the initial one, and that an articulation doesn't
        // write into the patches of another.
        EXPECT_FALSE(setting.hasArrived(*ofCopy));

        const auto later = addPatch(*source, "room");
        // The patch was added after the change, so it relies on push() to get the value.
        source->push();
        EXPECT_TRUE(setting.hasArrived(*later));

        source->copySettingsTo(*copy);
        // Checks the exceptions too: a setting marked notCopied, such as `active`, must not reach
        // the patch of the copy.
        EXPECT_EQ(setting.hasArrived(*ofCopy), setting.isCopied);

        source->reset();
        // Both sides are bools, so this demands that they are opposite. A setting that is reset
        // must be gone from the patch, and one marked notReset, such as `hasAlternativeRelease`,
        // must still be there.
        EXPECT_NE(setting.hasArrived(*present), setting.isReset);
    }
}

} // namespace Sampler
