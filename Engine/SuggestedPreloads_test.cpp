#include "SuggestedPreloads.h"

#include "support/AllocationCounter.h"
#include "testing/PlayingEngine.h"
#include "velmo_sfz_editing.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::_;
using testing::ElementsAre;
using testing::FieldsAre;

TEST(SuggestedPreloads, LengthsIncreaseForFasterPlaybackButNeverDecreaseForSlowerPlayback)
{
    const struct
    {
        std::uint32_t rate;
        const char* opcodes;
        double patchTune;
        std::uint64_t startFrame;
        double seconds;
    } cases[] = {
        {48000, "key=60 offset=1000", 0, 1000, 0.25},
        {44100, "key=60 offset=1000", 0, 1000, 0.25 * 48000 / 44100},
        {96000, "key=60", 0, 0, 0.25},
        {44100, "key=60 volume_audible_scaling=1", 0, 0, 0.4 * 48000 / 44100},
        {48000, "hikey=72 pitch_keycenter=60", 0, 0, 0.5},
        {48000, "hikey=84 pitch_keycenter=60 pitch_keytrack=50", 0, 0, 0.5},
        {48000, "hikey=48 pitch_keycenter=60 transpose=12", 0, 0, 0.5},
        {48000, "key=60 transpose=11 tune=100", 1200, 0, 1.0},
        {48000, "key=60 transpose=-12", 0, 0, 0.25},
        {48000, "key=60 offset=1000 offset_last_note_mod=4800", 0, 1000, 0.35},
        {48000, "key=60 offset=2400 offset_last_note_mod=-4800", 0, 0, 0.3},
    };
    for (const auto& [rate, opcodes, patchTune, startFrame, seconds] : cases)
    {
        test::PlayingEngine engine(rate);
        const auto patch = engine.loadPatch(std::string("<group> ") + opcodes + " <region> sample=a.wav");
        engine.sfzPlayerGeneratorSetPatchTune("x", patch, patchTune);
        EXPECT_THAT(
            engine.sfzPlayerGeneratorGetPatchSuggestedPreloads("x", patch, 0.25),
            ElementsAre(FieldsAre(engine.folder / "a.wav", startFrame, testing::DoubleNear(seconds, 1e-9), _, _)))
            << opcodes << " at " << rate;
    }
}

TEST(SuggestedPreloads, PreloadsAreListedInPortionsWithoutAllocatingWhileTheEngineIsLocked)
{
    test::PlayingEngine engine;
    std::string text;
    for (int region = 0; region < 7; ++region)
        text += "<region> sample=" + std::to_string(region) + ".wav ";
    const std::uint32_t index = engine.loadPatch(text);
    const std::lock_guard bridge(engine);
    velmo_sfz_patch& patch = *engine.sfzPlayerGeneratorGetPatch("x", index);

    std::vector<PatchPreloadEntry> entries(3);
    for (auto& entry : entries)
        entry.fileName.reserve(500);
    std::size_t nextSection = 0;
    for (const std::size_t count : {3u, 3u, 1u})
    {
        const test::AllocationCounter counter;
        EXPECT_EQ(suggestPreloads(patch, 48000, 0.25, nextSection, entries), count);
        EXPECT_EQ(counter.allocations(), 0u);
    }
    EXPECT_EQ(entries[0].fileName, engine.folder / "6.wav");
}

TEST(SuggestedPreloads, EachFileAndStartPositionIsListedOnceAndTheFirstRegionWins)
{
    test::PlayingEngine engine(48000);
    const auto patch = engine.loadPatch("<region> key=60 "
                                        "<region> key=60 sample=b.wav trigger=legato last_note_interval=-2 "
                                        "<region> key=60 sample=b.wav transpose=12 "
                                        "<group> key=60 sample=a.wav <region> offset=500 <region> offset=20");

    EXPECT_THAT(engine.sfzPlayerGeneratorGetPatchSuggestedPreloads("x", patch, 0.25),
                ElementsAre(FieldsAre(engine.folder / "a.wav", 20, 0.25, velmo_sfz_trigger_attack, -128),
                            FieldsAre(engine.folder / "a.wav", 500, 0.25, velmo_sfz_trigger_attack, -128),
                            FieldsAre(engine.folder / "b.wav", 0, 0.25, velmo_sfz_trigger_legato, -2)));
}

} // namespace
} // namespace Sampler
