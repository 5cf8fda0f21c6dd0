#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_patch.h"
#include "testing/CountingMemory.h"
#include "testing/SfzTexts.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

using test::opcodeValue;
using test::SfzTexts;
using Paths = std::vector<std::string>;

namespace
{

velmo_result overridePatch(SfzTexts& sfz, uint32_t index, const char* path, uint8_t channel = 0)
{
    return velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_override_patch, "x", index, path, 0,
                             &sfz.error.type, nullptr, nullptr, 0, channel);
}

velmo_sfz_patch* loadDetached(SfzTexts& sfz, const char* path)
{
    velmo_sfz_patch* detached = nullptr;
    EXPECT_EQ(velmo_sfz_player_generator_load_patch(sfz.mixer, "x", path, 0, nullptr, &detached), velmo_success);
    return detached;
}

/// Loads patch 0 again from "/a.sfz" and changes it, as the application does when the user changes a setting: imports
/// another SFZ file, and adds a region with a new sample.
velmo_result redeploy(SfzTexts& sfz)
{
    velmo_sfz_patch* detached = nullptr;
    uint32_t copy = 0;
    uint32_t sample = 0;
    velmo_result result = velmo_sfz_player_generator_reload_patch(sfz.mixer, "x", 0, "/a.sfz", 0, nullptr, &detached);
    if (result == velmo_success)
        result = velmo_sfz_patch_import_file(detached, "/legato.sfz", nullptr, nullptr);
    if (result == velmo_success)
        result = velmo_sfz_patch_copy_section(detached, 0, &copy);
    if (result == velmo_success)
        result = velmo_sfz_patch_add_sample(detached, "added.wav", &sample);
    if (result == velmo_success)
        result = velmo_sfz_section_set_opcode(detached, &velmo_sfz_patch_get_sections(detached)[copy],
                                              velmo_sfz_op_sample, velmo_sfz_no_suffix, sample);
    if (result == velmo_success)
        result = velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_replace_patch, "x", 0, detached, 0, 0);
    velmo_sfz_patch_destroy(detached);
    return result;
}

const Paths filesAfterRedeploy = {"/a.wav", "/up.wav", "/added.wav"};

} // namespace

TEST(SfzPatchLoading, RejectsInvalidArgumentsAndMissingFiles)
{
    SfzTexts sfz;
    sfz.files["/a.sfz"] = "<region> sample=a.wav";
    const auto load = [&](const char* generator, const char* path, uint8_t channel)
    {
        uint8_t type = 9;
        const velmo_result result =
            velmo_sfz_player_generator_set_patch(sfz.mixer, generator, path, 0, &type, nullptr, nullptr, 0, channel);
        EXPECT_EQ(type, 0);
        return result;
    };

    EXPECT_EQ(load("y", "/a.sfz", 1), velmo_error_generatornotfound);
    EXPECT_EQ(load("x", "/missing.sfz", 1), velmo_error_filenotfound);
    EXPECT_EQ(load("x", nullptr, 1), velmo_error_invalidinput);
    EXPECT_EQ(load("x", "/a.sfz", 17), velmo_error_invalidinput);
    EXPECT_EQ(overridePatch(sfz, 0, "/a.sfz"), velmo_error_invalidinput);
    EXPECT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_remove_patch, "x", 0),
              velmo_error_invalidinput);
    EXPECT_EQ(velmo_sfz_player_generator_get_patch_count(sfz.mixer, "x"), 0u);
    EXPECT_EQ(sfz.referencedFiles(), Paths{});
}

TEST(SfzPatchLoading, RemovingAPatchReleasesOnlyFilesThatNoOtherPatchUses)
{
    SfzTexts sfz;
    sfz.add("<region> sample=/own.wav <region> sample=/shared.wav");
    velmo_sfz_patch* second = sfz.add("<region> sample=/other.wav <region> sample=/shared.wav");

    ASSERT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_remove_patch, "x", 0), velmo_success);
    EXPECT_EQ(sfz.patch(0), second);
    EXPECT_EQ(sfz.referencedFiles(), (Paths{"/other.wav", "/shared.wav"}));
    EXPECT_EQ(sfz.playedFiles(second), (Paths{"/other.wav", "/shared.wav"}));
}

TEST(SfzPatchLoading, AnOverrideWithTheSamePathUndoesEditsWithoutReadingTheFile)
{
    SfzTexts sfz;
    velmo_sfz_patch* patch = sfz.add("<region> sample=a.wav pan=10", "/a.sfz");
    ASSERT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_set_patch_volume, "x", 0, -6),
              velmo_success);
    velmo_sfz_patch_drop_region(patch, &velmo_sfz_patch_get_sections(patch)[0]);
    ASSERT_EQ(velmo_sfz_patch_update_internal_properties(patch, false), velmo_success);
    sfz.files["/a.sfz"] = "<region> sample=a.wav pan=20";

    ASSERT_EQ(overridePatch(sfz, 0, "/a.sfz", 5), velmo_success);
    EXPECT_EQ(sfz.patch(0), patch);
    EXPECT_EQ(opcodeValue(patch, 0, velmo_sfz_op_pan), 10);
    EXPECT_EQ(sfz.playedFiles(patch), Paths{"/a.wav"});
    EXPECT_EQ(patch->settings.volume, -6);
    EXPECT_EQ(patch->settings.channel, 5);

    EXPECT_EQ(opcodeValue(sfz.add(sfz.files["/a.sfz"], "/a.sfz"), 0, velmo_sfz_op_pan), 20) << "a new load reads";
}

TEST(SfzPatchLoading, AnOverrideWithAnotherPathLoadsThatFileOrChangesNothing)
{
    SfzTexts sfz;
    velmo_sfz_patch* patch = sfz.add("<region> sample=a.wav", "/a.sfz");
    sfz.files["/bad.sfz"] = "<region> sample=b.wav nope=1";
    sfz.files["/b.sfz"] = "<region> sample=b.wav";

    EXPECT_EQ(overridePatch(sfz, 0, "/bad.sfz"), velmo_error_invalidinput);
    EXPECT_EQ(sfz.error.type, velmo_sfz_parser_error_unknown_opcode);
    EXPECT_EQ(sfz.playedFiles(patch), Paths{"/a.wav"});

    EXPECT_EQ(overridePatch(sfz, 0, "/b.sfz"), velmo_success);
    EXPECT_EQ(sfz.referencedFiles(), Paths{"/b.wav"});
    EXPECT_EQ(sfz.playedFiles(patch), Paths{"/b.wav"});
}

TEST(SfzPatchLoading, RedeploysReadAnImportedFileOnce)
{
    SfzTexts sfz;
    velmo_sfz_patch* patch = sfz.add("<region> sample=a.wav", "/a.sfz");
    sfz.files["/legato.sfz"] = "<region> sample=up.wav";
    Paths opened;
    sfz.onOpen = [&](const std::string& path) { opened.push_back(path); };

    ASSERT_EQ(redeploy(sfz), velmo_success);
    ASSERT_EQ(redeploy(sfz), velmo_success);
    ASSERT_EQ(overridePatch(sfz, 0, "/a.sfz"), velmo_success);
    EXPECT_EQ(sfz.referencedFiles(), Paths{"/a.wav"});
    ASSERT_EQ(redeploy(sfz), velmo_success);

    EXPECT_EQ(opened, Paths{"/legato.sfz"});
    EXPECT_EQ(sfz.playedFiles(patch), filesAfterRedeploy);
    ASSERT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_remove_patch, "x", 0), velmo_success);
    EXPECT_EQ(sfz.referencedFiles(), Paths{});
}

TEST(SfzPatchLoading, TheMixerLockIsFreeWhileTheFileIsRead)
{
    SfzTexts sfz;
    const auto tryLock = [&]
    { return velmo_mutex_try_lock(&sfz.mixer->mixer_lock) && velmo_mutex_unlock(&sfz.mixer->mixer_lock) == 0; };
    bool wasFree = false;
    sfz.onOpen = [&](const std::string&) { wasFree = std::async(std::launch::async, tryLock).get(); };

    sfz.add("<region> sample=a.wav");
    EXPECT_TRUE(wasFree);
}

TEST(SfzPatchLoading, ADetachedPatchKeepsItsFilesWhenOtherPatchesAreRemoved)
{
    SfzTexts sfz;
    sfz.add("<region> sample=/early.wav");
    sfz.files["/a.sfz"] = "<region> sample=a.wav";
    sfz.files["/b.sfz"] = "<region> sample=b.wav";
    velmo_sfz_patch* abandoned = loadDetached(sfz, "/a.sfz");
    velmo_sfz_patch* wanted = loadDetached(sfz, "/b.sfz");
    ASSERT_EQ(velmo_sfz_player_generator_reference_samples(sfz.mixer, "x", abandoned), velmo_success);
    ASSERT_EQ(velmo_sfz_player_generator_reference_samples(sfz.mixer, "x", wanted), velmo_success);

    ASSERT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_remove_patch, "x", 0), velmo_success);
    EXPECT_EQ(sfz.referencedFiles(), (Paths{"/a.wav", "/b.wav"}));
    velmo_sfz_patch_destroy(abandoned);
    EXPECT_EQ(sfz.referencedFiles(), Paths{"/b.wav"});

    ASSERT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_attach_patch, "x", wanted, 0, 0, nullptr),
              velmo_success);
    EXPECT_EQ(sfz.playedFiles(wanted), Paths{"/b.wav"});
    EXPECT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_attach_patch, "x", wanted, 0, 0, nullptr),
              velmo_error_invalidinput);
}

TEST(SfzPatchLoading, ADetachedPatchOutlivesItsGenerator)
{
    SfzTexts sfz;
    sfz.files["/a.sfz"] = "<region> sample=a.wav";
    velmo_sfz_patch* detached = loadDetached(sfz, "/a.sfz");
    ASSERT_EQ(velmo_sfz_player_generator_reference_samples(sfz.mixer, "x", detached), velmo_success);

    ASSERT_EQ(velmo_remove_generator(sfz.mixer, "x"), velmo_success);
    EXPECT_EQ(sfz.referencedFiles(), Paths{});
    velmo_sfz_patch_destroy(detached);
}

TEST(SfzPatchLoading, LargePatchesLoadWhileAnotherThreadRedeploysAndRemovesFiles)
{
    SfzTexts sfz;
    sfz.add("<region> sample=a.wav", "/a.sfz");
    sfz.files["/legato.sfz"] = "<region> sample=up.wav";
    const std::string text = test::instrumentText(600);
    const Paths expected = sfz.playedFiles(sfz.add(text));

    const std::jthread other(
        [&](std::stop_token stop)
        {
            while (!stop.stop_requested())
            {
                EXPECT_EQ(redeploy(sfz), velmo_success);
                velmo_remove_unreferenced_audio_files(sfz.mixer);
                std::this_thread::sleep_for(std::chrono::microseconds(50));
            }
        });
    for (int round = 0; round < 20; ++round)
    {
        ASSERT_EQ(velmo_call_locked(sfz.mixer, velmo_mixer_sfz_player_generator_remove_patch, "x", 1), velmo_success);
        const velmo_sfz_patch* patch = sfz.add(text);
        const velmo_lock_guard lock(&sfz.mixer->mixer_lock);
        ASSERT_EQ(sfz.playedFiles(patch), expected);
    }
}

TEST(SfzPatchLoading, RunningOutOfMemoryChangesNothing)
{
    for (uint64_t request = 1;; ++request)
    {
        test::CountingMemory memory;
        SfzTexts sfz(memory.table());
        sfz.files["/legato.sfz"] = "<group> locc4=1 <region> sample=up.wav key=60";
        memory.failAt(request);

        const velmo_result loaded = sfz.load("<region> sample=a.wav", "/a.sfz");
        const velmo_result result = loaded == velmo_success ? redeploy(sfz) : loaded;
        if (!memory.hasFailed())
        {
            EXPECT_EQ(sfz.playedFiles(sfz.patch(0)), filesAfterRedeploy);
            break;
        }

        SCOPED_TRACE(request);
        ASSERT_EQ(result, velmo_error_outofmemory);
        ASSERT_EQ(sfz.referencedFiles(), loaded == velmo_success ? Paths{"/a.wav"} : Paths{});
        if (loaded == velmo_success)
        {
            ASSERT_EQ(sfz.playedFiles(sfz.patch(0)), Paths{"/a.wav"});
        }
    }
}
