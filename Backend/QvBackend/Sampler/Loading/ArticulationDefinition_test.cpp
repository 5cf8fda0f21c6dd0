#include "QvBackend/Sampler/Loading/ArticulationDefinition.h"

#include "QvBackend/Sampler/Loading/testing/LoadingFixture.h"

using namespace Sampler;

namespace
{

struct ArticulationDefinition : test::LoadingFixture
{
    ArticulationDefinition()
    {
        instrument->keyRangeLow.set(48);
        instrument->keyRangeHigh.set(72);
    }

    static JSONData makeNode(const std::string& keys)
    {
        JSONData node("{" + keys + "}");
        EXPECT_TRUE(node.isValid()) << keys;
        node.setValue("articulationId", "sus");
        node.setValue("articulationTitle", "Sustain");
        return node;
    }

    QvArticulationModel& define(const JSONNode& node, const std::string& id = "sus")
    {
        const auto articulation = instrument->addArticulation();
        applyArticulationDefinition(node, id, *instrument, *articulation);
        return *articulation;
    }

    QvArticulationModel& define(const std::string& keys, const std::string& id = "sus")
    {
        return define(makeNode(keys), id);
    }

    const std::shared_ptr<QvInstrumentModel> instrument = model.addInstrument();
};

constexpr auto everyList = R"(
    "voiceStealing": {"softVoiceLimit": 12, "softVoiceFadeOutTime": 80.5},
    "variations": [{"title": "Open"}, {"title": "Muted", "fromValue": 64}],
    "roundRobinOptions": {"roundRobins": [{}, {"enabled": false}]},
    "dynamicsOptions": {"conSordinoBands": [{"frequency": 900, "qFactor": 0.7, "gain": -4}],
                        "dynamicLayers": [{"title": "p", "loudness": -9, "enabled": false}, {"title": "f"}]},
    "legatoOptions": {
        "legatoZoneTypeFeatures": [{"id": 3, "title": "Slur", "hold": 11, "decay": 22, "decaySlope": 0.25,
                                    "dynamicLayers": [{"loudness": -2}]}],
        "legatoSpeedZones": [{"fromValue": 0}, {"fromValue": 300}],
        "legatoVelocityZones": [{"fromValue": 64}, {"fromValue": 0}],
        "legatoZones": [{"speedZone": 2, "velocityZone": 1, "zoneTypeId": 3, "locked": true}]})";

} // namespace

TEST_F(ArticulationDefinition, EachFlagChangesOnlyItsOwnProperty)
{
    const auto listFlags = [](const QvArticulationModel& each) -> std::map<std::string, bool>
    {
        const auto& tempo = each.tempoSettings;
        const auto& main = each.mainOptions;
        const auto& robins = each.roundRobinOptions;
        const auto& dynamics = each.dynamicsOptions;
        return {{"articulationTempoSync", each.tempoSync.get()},
                {"articulationKeyRangeLocked", each.keyRangeLocked.get()},
                {"tempoSettings.canSyncToHost", tempo.canSyncToHost.get()},
                {"tempoSettings.syncToHost", tempo.syncToHost.get()},
                {"tempoSettings.canLockToBeat", tempo.canLockToBeat.get()},
                {"tempoSettings.lockToBeat", tempo.lockToBeat.get()},
                {"tempoSettings.canAutoTempo", tempo.canAutoTempo.get()},
                {"tempoSettings.autoTempo", tempo.autoTempo.get()},
                {"mainOptions.purge", main.purge.get()},
                {"mainOptions.canUseReleases", main.canUseReleases.get()},
                {"mainOptions.releases", main.releases.get()},
                {"mainOptions.sustainPedalEnabled", main.sustainPedalEnabled.get()},
                {"mainOptions.definedReleases", main.definedReleases.get()},
                {"mainOptions.xfade", main.xfade.get()},
                {"mainOptions.definedXFade", main.definedXFade.get()},
                {"mainOptions.modwheelControl", main.modwheelControl.get()},
                {"mainOptions.canAutoSustain", main.canUseAutoSustain.get()},
                {"mainOptions.autoSustainEnabled", main.autoSustainEnabled.get()},
                {"mainOptions.hasAlternativeRelease", main.hasAlternativeRelease.get()},
                {"roundRobinOptions.canUseSyllableRR", robins.canUseSyllableRR.get()},
                {"roundRobinOptions.neighborRR", robins.neighborRR.get()},
                {"roundRobinOptions.randomRR", robins.randomRR.get()},
                {"roundRobinOptions.syllableRR", robins.syllableRR.get()},
                {"roundRobinOptions.newNoteResets", robins.newNoteResets.get()},
                {"dynamicsOptions.niente", dynamics.niente.get()},
                {"dynamicsOptions.softLowLayer", dynamics.softLowLayer.get()},
                {"dynamicsOptions.conSordino", dynamics.conSordino.get()},
                {"dynamicsOptions.cutOffFilter", dynamics.cutOffFilter.get()},
                {"legatoOptions.canUseAdaptiveLegato", each.legatoOptions.canUseAdaptiveLegato.get()}};
    };

    const auto initial = listFlags(define(""));
    for (const auto& [path, value] : initial)
    {
        auto node = makeNode("");
        node.setValue(path, !value);
        auto expected = initial;
        expected[path] = !value;
        EXPECT_EQ(listFlags(define(node)), expected) << path;
    }
}

TEST_F(ArticulationDefinition, EachNumberIsStoredInItsOwnProperty)
{
    const auto& each = define(R"("articulationVolume": 1, "variationCCValue": 2,
        "articulationKeyRangeLow": 3, "definedArticulationKeyRangeLow": 4,
        "articulationKeyRangeHigh": 5, "definedArticulationKeyRangeHigh": 6,
        "mainOptions": {"releaseVolume": 7, "definedReleaseVolume": 8, "definedAlternativeReleaseCC": 9},
        "roundRobinOptions": {"resetAfterMS": 10}, "dynamicsOptions": {"filterRange": 11, "volumeRange": 12},
        "envelopeOptions": {"adhsrFilterAttack": 13, "adhsrFilterAttackSlope": 14,
                            "adhsrFilterRelease": 15, "adhsrFilterReleaseSlope": 16},
        "legatoOptions": {"legatoVolume": 17, "legatoReleaseVolume": 18, "legatoReleaseVolumeRange": 19,
                          "secondLongNoteStartOffset": 20})");
    const auto& envelope = each.envelopeOptions;
    const auto& legato = each.legatoOptions;
    test::expectCountingFromOne(
        each.volume, each.variationCCValue, each.keyRangeLow, each.definedKeyRangeLow, each.keyRangeHigh,
        each.definedKeyRangeHigh, each.mainOptions.releaseVolume, each.mainOptions.definedReleaseVolume,
        each.mainOptions.alternativeReleaseCC, each.roundRobinOptions.resetAfterMS, each.dynamicsOptions.filterRange,
        each.dynamicsOptions.volumeRange, envelope.adhsrFilterAttack, envelope.adhsrFilterAttackSlope,
        envelope.adhsrFilterRelease, envelope.adhsrFilterReleaseSlope, legato.legatoVolume, legato.legatoReleaseVolume,
        legato.legatoReleaseVolumeRange, legato.secondLongNoteStartOffset);
}

TEST_F(ArticulationDefinition, ReadsListsSuchAsVariationsAndLegatoZones)
{
    using test::valuesOf;
    const auto& each = define(everyList);
    EXPECT_EQ(valuesOf(each.softVoiceLimit, each.softVoiceFadeOutTime), std::tuple(12, 80.5f));

    ASSERT_EQ(each.variations.size(), 2u);
    EXPECT_EQ(valuesOf(each.variations.at(1)->title, each.variations.at(1)->fromValue), std::tuple("Muted", 64));
    const auto& robins = each.roundRobinOptions.roundRobins;
    EXPECT_EQ(valuesOf(robins.at(0)->enabled, robins.at(1)->enabled), std::tuple(true, false));
    const auto band = each.dynamicsOptions.conSordinoBands.at(0);
    EXPECT_EQ(valuesOf(band->frequency, band->qFactor, band->gain), std::tuple(900.0, 0.7, -4.0));
    const auto layer = each.dynamicsOptions.dynamicLayers.at(0);
    EXPECT_EQ(valuesOf(layer->title, layer->loudness, layer->enabled), std::tuple("p", -9.0f, false));

    const auto& legato = each.legatoOptions;
    const auto feature = legato.zoneTypeFeatures.at(0);
    EXPECT_EQ(valuesOf(feature->id, feature->title, feature->hold, feature->decay, feature->decaySlope,
                       feature->dynamicLayers.at(0)->loudness),
              std::tuple(3, "Slur", 11.0f, 22.0f, 0.25f, -2.0f));
    EXPECT_EQ(valuesOf(legato.speedZones.at(0)->fromValue, legato.speedZones.at(1)->fromValue), std::tuple(300.f, 0.f));
    EXPECT_EQ(valuesOf(legato.velocityZones.at(0)->fromValue, legato.velocityZones.at(1)->fromValue),
              std::tuple(0, 64));
    const auto zone = legato.zones.at(0);
    EXPECT_EQ(valuesOf(zone->speedZone, zone->velocityZone, zone->zoneTypeId, zone->locked), std::tuple(2, 1, 3, true));
}

TEST_F(ArticulationDefinition, RefusesListItemsThatLackARequiredKey)
{
    for (const std::string key : {"softVoiceLimit", "title", "qFactor", "id", "hold", "decaySlope", "zoneTypeId"})
    {
        std::string keys = everyList;
        keys.insert(keys.find('"' + key + '"') + 1, "no ");
        EXPECT_THROW(define(keys), InvalidJSONPathError) << key;
    }
    EXPECT_ANY_THROW(define(R"("articulationVolume": "loud")"));
}

TEST_F(ArticulationDefinition, ByDefaultItHasTheInstrumentsKeyRangeAndNoVoiceLimit)
{
    const auto& each = define(R"("transposition": 12)");
    EXPECT_EQ(test::valuesOf(each.keyRangeLow, each.definedKeyRangeLow, each.keyRangeHigh, each.definedKeyRangeHigh,
                             each.softVoiceLimit, each.softVoiceFadeOutTime, each.transposition),
              std::tuple(48, 48, 72, 72, 0, 0.0f, 0));
}

TEST_F(ArticulationDefinition, TheKeyRangeIsClampedAndSetBeforeItIsLocked)
{
    const auto& each = define(R"("articulationKeyRangeLocked": true, "articulationKeyRangeLow": 10,
        "articulationKeyRangeHigh": 200, "articulationKeyRangeExclusions": [12, 12, 130, -1])");
    EXPECT_EQ(test::valuesOf(each.keyRangeLow, each.keyRangeHigh, each.definedKeyRangeHigh), std::tuple(10, 127, 127));
    EXPECT_EQ(each.keyRangeExclusions.get(), makeKeyRange(12, 12));
}

TEST_F(ArticulationDefinition, OnlyLegatoVariantsAndArticulationsWithAutoSustainUseLegato)
{
    const std::string legato = R"("active": true, "legatoOptions": {"legato": true})";
    for (const std::string id : {"susL__E__G", "sL__E__Gus"})
    {
        const auto& variant = define(legato, id);
        EXPECT_EQ(test::valuesOf(variant.id, variant.title, variant.legatoOptions.legato, variant.active),
                  std::tuple(id, "Sustain + LEG", true, false));
    }
    const auto& plain = define(legato);
    EXPECT_EQ(test::valuesOf(plain.title, plain.legatoOptions.legato, plain.active),
              std::tuple("Sustain", false, true));
    EXPECT_TRUE(
        define(R"("legatoOptions": {}, "mainOptions": {"autoSustainEnabled": true})").legatoOptions.legato.get());
}

TEST_F(ArticulationDefinition, APresetMemberHasItsOwnLegatoAndTransposition)
{
    const auto member = instrument->addPolyMapPreset()->addArticulation();
    applyMemberDefinition(makeNode(R"("transposition": -200, "active": true, "legatoOptions": {"legato": true})"),
                          *instrument, *member);
    EXPECT_EQ(test::valuesOf(member->id, member->transposition, member->legatoOptions.legato, member->active),
              std::tuple("sus", -127, true, false));
}
