#include "testing/CountingMemory.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

namespace
{

using Sizes = std::pair<uint32_t, uint32_t>;
using test::require;

Sizes sizes(velmo_mixer* mixer, velmo_result (*get)(velmo_mixer*, uint32_t*, uint32_t*))
{
    Sizes result{1, 1};
    require(get(mixer, &result.first, &result.second));
    return result;
}

TEST(CacheConfiguration, ThePageSizeCannotChangeAfterFilesAreAdded)
{
    const struct
    {
        velmo_result (*configure)(velmo_mixer*, uint32_t, uint32_t);
        velmo_result (*get)(velmo_mixer*, uint32_t*, uint32_t*);
        uint32_t smallest;
    } caches[] = {{velmo_configure_cache, velmo_get_cache_configuration, 256},
                  {velmo_configure_sample_cache, velmo_get_sample_cache_configuration, 128}};
    for (const auto& [configure, get, smallest] : caches)
    {
        test::StreamingRig rig;
        EXPECT_EQ(sizes(rig, get), Sizes(0, 0));
        for (const auto& [pages, size] : {Sizes(3, smallest), Sizes(4, smallest / 2), Sizes(4, 1000), Sizes(0, 0)})
            EXPECT_EQ(configure(rig, pages, size), velmo_error_invalidinput) << pages << " of " << size;

        EXPECT_EQ(configure(rig, 4, 4096), velmo_success);
        EXPECT_EQ(configure(rig, 4, smallest), velmo_success);
        rig.add("a.wav");
        EXPECT_EQ(configure(rig, 4, 4096), velmo_error_forbidden);
        EXPECT_EQ(configure(rig, 9, smallest), velmo_success);
        EXPECT_EQ(sizes(rig, get), Sizes(9, smallest));
    }
}

TEST(CacheConfiguration, CreatingAPoolConfiguresTheDefaultSizes)
{
    test::TestMixer mixer({.maxFrames = 512});
    require(velmo_create_preloader_threadpool(mixer, 1, 1));
    EXPECT_EQ(sizes(mixer, velmo_get_cache_configuration), Sizes(128, 4096));
    EXPECT_EQ(sizes(mixer, velmo_get_sample_cache_configuration), Sizes(128, 1024));
}

TEST(CacheConfiguration, VoicesContinueAfterTheCacheSizeHasChangedOrCouldNotBeChanged)
{
    test::CountingMemory memory;
    test::StreamingRig rig(memory.table());
    require(velmo_configure_sample_cache(rig, 64, 128));
    const test::Audio audio = test::noiseOf(5000);
    rig.add("a.wav", audio);
    test::TestStream stream(rig, "a.wav");
    stream.read(0, 1000);

    memory.failAt(1);
    EXPECT_EQ(velmo_configure_sample_cache(rig, 1000, 128), velmo_error_outofmemory);
    EXPECT_EQ(sizes(rig, velmo_get_sample_cache_configuration), Sizes(64, 128));
    EXPECT_EQ(stream.read(500, 1000), framesOf(audio, 500, 1000));

    require(velmo_configure_sample_cache(rig, 4, 128));
    require(velmo_configure_cache(rig, 4, 4096));
    EXPECT_EQ(stream.read(0, 5000), audio.samples);
}

} // namespace
