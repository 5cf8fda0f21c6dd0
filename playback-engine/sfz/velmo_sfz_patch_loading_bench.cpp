#include "mixer/velmo_mixer.h"
#include "testing/SfzTexts.h"
#include "testing/TestMixer.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace
{

using test::require;

velmo_sfz_patch* loadAndCompile(test::SfzTexts& sfz)
{
    velmo_sfz_patch* patch = nullptr;
    require(velmo_sfz_player_generator_load_patch(sfz.mixer, "x", sfz.patchPath, 0, nullptr, &patch));
    require(velmo_sfz_patch_update_internal_properties(patch, false));
    return patch;
}

/// Measures how long it takes to read and parse a patch. This part of loading needs no lock.
void ParsePatch(benchmark::State& state)
{
    test::SfzTexts sfz;
    sfz.files[sfz.patchPath] = test::instrumentText(static_cast<int>(state.range(0)));
    for (auto _ : state)
        velmo_sfz_patch_destroy(loadAndCompile(sfz));
}

/// Measures how long it takes to add a loaded patch to the player. Meanwhile, the mixer lock is held, so no audio can
/// be rendered.
void AttachPatch(benchmark::State& state)
{
    test::SfzTexts sfz;
    sfz.files[sfz.patchPath] = test::instrumentText(static_cast<int>(state.range(0)));
    for (auto _ : state)
    {
        velmo_sfz_patch* patch = loadAndCompile(sfz);
        require(velmo_sfz_player_generator_reference_samples(sfz.mixer, "x", patch));
        const auto start = std::chrono::steady_clock::now();
        require(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_attach_patch, "x", patch, 0, 0, nullptr));
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        require(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_remove_patch, "x", 0));
    }
}

void addThreeOpcodesToEachRegion(velmo_sfz_patch* patch)
{
    for (const auto opcode : {velmo_sfz_op_ampeg_attack, velmo_sfz_op_xfin_lovel, velmo_sfz_op_xfin_hivel})
        for (velmo_sfz_section& section : velmo_sfz_patch_get_sections(patch))
            if (section.is_region)
                require(velmo_sfz_section_set_opcode(patch, &section, opcode, velmo_sfz_no_suffix, 1));
}

/// Measures how long it takes to load 15 patches again, as after a key switch. Their SFZ files are already parsed. This
/// may happen on the audio thread, so it must not take longer than one audio block.
void RedeployFifteenPatches(benchmark::State& state)
{
    constexpr uint32_t patches = 15;
    test::SfzTexts sfz;
    for (uint32_t i = 0; i < patches; ++i)
        sfz.add(test::instrumentText(static_cast<int>(state.range(0))));

    for (auto _ : state)
    {
        for (uint32_t i = 0; i < patches; ++i)
        {
            velmo_sfz_patch* patch = nullptr;
            require(velmo_sfz_player_generator_reload_patch(sfz.mixer, "x", i, sfz.patchPath, 0, nullptr, &patch));
            addThreeOpcodesToEachRegion(patch);
            require(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_replace_patch, "x", i, patch, 0, 0));
            velmo_sfz_patch_destroy(patch);
        }
    }
}

BENCHMARK(ParsePatch)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);
BENCHMARK(AttachPatch)->Arg(2000)->Arg(20000)->UseManualTime()->Iterations(10)->Unit(benchmark::kMicrosecond);
BENCHMARK(RedeployFifteenPatches)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond);

} // namespace
