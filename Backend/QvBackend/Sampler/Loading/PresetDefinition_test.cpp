#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Loading/testing/LoadingFixture.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"

using namespace Sampler;
using test::valuesOf;

namespace
{

struct PresetDefinition : test::LoadingFixture
{
    std::shared_ptr<QvPolyMapPresetModel> loadPreset() { return load().polyMapPresets.at(0); }

    content::PolyMapPreset& described = tone.presets[0];
};

} // namespace

TEST_F(PresetDefinition, MembersGetEqualZonesAndAreInitiallyInactive)
{
    described.members.push_back({.id = "third", .title = "Third", .values = {{"fromValue", "5"}}});
    const auto preset = loadPreset();

    ASSERT_EQ(preset->articulations.size(), 3u);
    for (int index = 0; const int from : {0, 42, 85})
    {
        const auto member = preset->articulations.at(index);
        EXPECT_EQ(member->polyMapZoneRange.get().from, from);
        EXPECT_EQ(member->polyMapZoneRange.get().index, index++);
        EXPECT_EQ(valuesOf(member->isInPolyMap, member->active), std::tuple(true, false));
    }
}

TEST_F(PresetDefinition, NewMembersDoNotInheritThePresetsVolumeOrKeyRange)
{
    described.values = {{"volume", "-3"},          {"keyrangelo", "50"},        {"transpose", "7"},    {"tempoCC", "9"},
                        {"trackingType", "SPEED"}, {"switchModeXfade", "true"}, {"syncToHost", "true"}};
    const auto preset = loadPreset();
    EXPECT_EQ(valuesOf(preset->volume, preset->keyRangeLo, preset->keyRangeHi, preset->transposition,
                       preset->tempoModeCC, preset->syncToHost),
              std::tuple(-3.0f, 50, 72, 7, 9, true));

    const auto member = preset->articulations.at(0);
    EXPECT_EQ(valuesOf(member->volume, member->keyRangeLow, member->transposition, member->tempoSync),
              std::tuple(0.0f, 48, 0, false));
    EXPECT_EQ(member->polyMapZoneRange.get().trackingType, QvPolyMapTrackingType::SPEED);
    EXPECT_EQ(member->polyMapZoneRange.get().performanceMode, QvPolyMapPerformanceMode::XFADE);
}

TEST_F(PresetDefinition, LaterMicPositionFilesChangeThePresetButAddNoMembers)
{
    described.values["active"] = "true";
    tone.micPositions[1].values = {{"polyMapPresets[0].title", "Later"},
                                   {"polyMapPresets[0].active", "false"},
                                   {"polyMapPresets[0].volume", "-6"},
                                   {"polyMapPresets[0].polyMapZoneSettings[0].articulationTitle", "Ignored"},
                                   {"polyMapPresets[0].polyMapZoneSettings[2].articulationId", "surplus"}};
    const auto result = load();
    ASSERT_TRUE(result.succeeded);

    const auto preset = result.polyMapPresets.at(0);
    EXPECT_EQ(valuesOf(preset->title, preset->active), std::tuple("Later", false));
    ASSERT_EQ(preset->articulations.size(), 2u);
    const auto member = preset->articulations.at(0);
    EXPECT_EQ(valuesOf(member->title, member->volume, member->active), std::tuple("Soft", -6.0f, false));
}

TEST_F(PresetDefinition, TheDefinedVariationControllerIsUsedOnlyIfTheLibraryAllowsIt)
{
    described.values["variationCC"] = "7";
    model.getRenderer().replaceControllerMappingRules([] {});
    EXPECT_EQ(loadPreset()->variationCC.get(), 3);

    auto& setting = model.getLibraryModel().useDefaultVariationCC;
    setting.store(true);
    const int controller = loadPreset()->variationCC.get();
    setting.store(false);
    EXPECT_EQ(controller, 7);
}

TEST_F(PresetDefinition, AMemberNamedLikeALegatoVariantPlaysItsOwnFile)
{
    described.members[1].id = "pmsoftL__E__G";
    const auto instrument = load({"pm"}).instrument;
    EXPECT_THAT(instrument->getPatchFileMap()->getPatchDefinition("room", "pmsoftL__E__G"),
                testing::EndsWith("room/Patches/pmsoftL__E__G.qv"));
}
