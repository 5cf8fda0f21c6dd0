#include "ArchivePath.h"

#include "support/Files.h"

#include <gtest/gtest.h>

using namespace securefilesystem;

TEST(ArchivePath, IsSplitAfterTheLastArchive)
{
    const std::pair<const char*, ArchivePath> cases[]{
        {"", {"", ""}},
        {"/x/a.wav", {"/x/a.wav", ""}},
        {"/x/link/../a.wav", {"/x/link/../a.wav", ""}},
        {"/x/a.qvmeta", {"/x/a.qvmeta", ""}},
        {"/x/a.qvmeta.txt/b", {"/x/a.qvmeta.txt/b", ""}},
        {"a.qvarc/b", {"a.qvarc", "b"}},
        {"/x//a.qvmeta/./Patches\\b.qv", {"/x/a.qvmeta", "Patches/b.qv"}},
        {"/x/a.qvmeta.qvmeta/b", {"/x/a.qvmeta.qvmeta", "b"}},
        {"/x/a.qvmeta b.qvmeta/c", {"/x/a.qvmeta b.qvmeta", "c"}},
        {"/x/a.qvmeta/Patches/..\\..\\a.qvarc\\s.qvsound", {"/x/a.qvarc", "s.qvsound"}},
        {"/x/y/a.qvmeta/../../Samples/s.wav", {"/x/Samples/s.wav", ""}},
        {"/a.qvmeta/../s.wav", {"/s.wav", ""}},
        {"a.qvmeta/../../../s.wav", {"../../s.wav", ""}},
        {"/x/my\\own/a.wav", {"/x/my\\own/a.wav", ""}},
        {"/x/my\\own/a.qvmeta\\Patches\\..\\..\\a.qvarc/s", {"/x/my\\own/a.qvarc", "s"}}};
    for (const auto& [path, expected] : cases)
    {
        const auto actual = splitArchivePath(path);
        EXPECT_EQ(actual.file, expected.file) << path;
        EXPECT_EQ(actual.entry, expected.entry) << path;
        EXPECT_EQ(splitArchivePath(hideBackslashes(expected.file)).file, expected.file) << path;
    }
}

TEST(ArchivePath, AFolderNamedLikeAnArchiveIsAFolder)
{
    const test::TempDir folder;
    test::writeFile(folder / "a.qvmeta/b.qvarc", "");
    EXPECT_EQ(splitArchivePath(folder / "a.qvmeta/b.qvarc/c"), (ArchivePath{folder / "a.qvmeta/b.qvarc", "c"}));
}

TEST(ArchivePath, RenamedArchivesFindTheirOwnSamples)
{
    const test::TempDir folder;
    for (const auto* file : {"a.qvarc", "b.qvarc"})
        test::writeFile(folder / file, "");
    const std::tuple<const char*, const char*, const char*> cases[]{
        {"b.qvmeta/Patches/", "..\\..\\a.qvarc\\s", "b.qvarc"},
        {"b.qvmeta/Patches/", "..\\..\\gone.qvarc\\s", "b.qvarc"},
        {"a.qvmeta/Patches/", "..\\..\\a.qvarc\\s", "a.qvarc"},
        {"unpaired.qvmeta/Patches/", "..\\..\\a.qvarc\\s", "a.qvarc"},
        {"b.qvmeta/Patches/", "..\\..\\Samples\\a.qvarc\\s", "Samples/a.qvarc"}};
    for (const auto& [texts, sample, archive] : cases)
    {
        const auto text = folder / texts + "text.qv";
        EXPECT_EQ(splitArchivePath(folder / texts + sample), (ArchivePath{folder / archive, "s"})) << texts << sample;
        EXPECT_EQ(splitArchivePath(makePathForEngine(text)), splitArchivePath(text)) << texts;

        // Resolve the path of the sample as the engine would do it. The engine doesn't know that there are archives.
        const auto held = std::filesystem::path(makePathForEngine(text)).parent_path() / withSlashes(sample);
        EXPECT_EQ(splitArchivePath(held.lexically_normal().string()), (ArchivePath{folder / archive, "s"})) << held;
    }
}

TEST(ArchivePath, ASiblingDiffersInTheLastExtensionOnly)
{
    EXPECT_EQ(siblingPath("/x.qvmeta/a.qvmeta.qvmeta", samplesExtension), "/x.qvmeta/a.qvmeta.qvarc");
}
