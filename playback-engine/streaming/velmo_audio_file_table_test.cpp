#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file_table.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

namespace
{

using Names = std::vector<std::string>;
using test::require;

Names namesIn(velmo_mixer* mixer)
{
    Names names;
    while (const char* name = velmo_get_audio_file_name(mixer, names.size()))
    {
        names.push_back(name);
        EXPECT_EQ(velmo_call_locked(mixer, velmo_mixer_find_audio_file, name), names.size());
    }
    EXPECT_EQ(velmo_get_audio_file_count(mixer), names.size());
    return names;
}

TEST(AudioFileTable, ContainsEachPathOnceUntilItsLastReferenceIsReleased)
{
    test::StreamingRig rig;
    for (const bool expected : {true, false})
    {
        bool added = !expected;
        EXPECT_EQ(velmo_call_locked(rig, velmo_mixer_find_or_add_audio_file, "a", nullptr, &added), 1u);
        EXPECT_EQ(added, expected);
    }
    for (const Names& expected : {Names{"a"}, Names{}})
    {
        rig.release("a");
        velmo_remove_unreferenced_audio_files(rig);
        EXPECT_EQ(namesIn(rig), expected);
    }
}

TEST(AudioFileTable, RemovingFilesKeepsThePagesOfTheOthers)
{
    test::StreamingRig rig;
    require(velmo_configure_sample_cache(rig, 64, 128));
    for (const char* name : {"a", "b", "c", "d", "e"})
    {
        rig.add(name, test::noiseOf(300, *name));
        test::TestStream(rig, name).read(0, 300);
    }
    const char* path = velmo_get_audio_file_name(rig, 4);

    for (const char* name : {"a", "c", "d"})
        rig.release(name);
    velmo_remove_unreferenced_audio_files(rig);
    EXPECT_EQ(namesIn(rig), Names({"b", "e"}));
    EXPECT_EQ(velmo_call_locked(rig, velmo_mixer_find_audio_file, "a"), 0u);
    EXPECT_EQ(velmo_get_audio_file_name(rig, 1), path);

    // The new files probably have the same memory addresses as the removed files. Even so, they must not get the cached
    // pages of the removed files.
    for (const char* name : {"f", "g", "h"})
        rig.add(name, test::noiseOf(300, *name));
    for (const std::string& name : namesIn(rig))
        EXPECT_EQ(test::TestStream(rig, name).read(0, 300), test::noiseOf(300, name[0]).samples) << name;
}

TEST(AudioFileTable, AFileStaysWhileAVoicePlaysIt)
{
    test::StreamingRig rig;
    const test::Audio audio = test::noiseOf(300);
    rig.add("before");
    rig.add("playing", audio);
    {
        test::TestStream stream(rig, "playing");
        rig.release("before");
        rig.release("playing");
        velmo_remove_unreferenced_audio_files(rig);
        EXPECT_EQ(namesIn(rig), Names{"playing"});
        EXPECT_TRUE(velmo_mixer_has_unreferenced_audio_files(rig));
        EXPECT_EQ(stream.read(0, 300), audio.samples);
    }
    velmo_remove_unreferenced_audio_files(rig);
    EXPECT_FALSE(velmo_mixer_has_unreferenced_audio_files(rig));
}

} // namespace
