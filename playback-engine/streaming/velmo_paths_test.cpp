#include "streaming/velmo_paths.h"

#include "mixer/velmo_mixer.h"
#include "testing/TestMixer.h"

#include <gtest/gtest.h>

namespace
{

std::string resolve(const char* basePath, const char* name)
{
    test::TestMixer mixer({.basePath = basePath});
    velmo_vector<char> buffer;
    velmo_vector_initialize(&buffer, &mixer->allocator);
    const std::string path = velmo_mixer_resolve_path(mixer, name, &buffer);
    velmo_vector_destroy(&buffer);
    return path;
}

TEST(Paths, AreNormalisedExceptForLeadingDotsAndSlashes)
{
    const std::pair<const char*, const char*> cases[] = {
        {"a\\b\\..\\c", "a/c"},
        {"../x/../y", "../y"},
        {"/abs/./dir//f", "/abs/dir/f"},
        {"./", ""},
        {"..", ".."},
        {"plain name.wav", "plain name.wav"},
        {"a/../../b", "b"},
        {".a/../b", "b"},
        {"../.hidden/./f", "../.hidden/f"},
        {"a/././b///c", "a/b/c"},
        {"a/../", ""},
        {"/a/../f", "/f"},
    };
    for (const auto& [name, path] : cases)
        EXPECT_EQ(resolve(nullptr, name), path) << name;
}

TEST(Paths, OnlyRelativeNamesGetTheBasePath)
{
    EXPECT_EQ(resolve("/lib", "strings\\a.wav"), "/lib/strings/a.wav");
    EXPECT_EQ(resolve("/lib/patches/", "../a.wav"), "/lib/a.wav");
    EXPECT_EQ(resolve("/lib", "/other/a.wav"), "/other/a.wav");
    EXPECT_EQ(resolve("/lib", "C:\\a.wav"), "C:/a.wav");
}

TEST(Paths, TheBasePathLosesOneTrailingSeparator)
{
    EXPECT_STREQ(velmo_get_base_path(test::TestMixer({.basePath = "\\a\\b\\"})), "/a/b");
    EXPECT_STREQ(velmo_get_base_path(test::TestMixer({.basePath = "/a/b//"})), "/a/b/");
    EXPECT_EQ(velmo_get_base_path(test::TestMixer()), nullptr);
}

} // namespace
