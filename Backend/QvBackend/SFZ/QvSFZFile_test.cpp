/*
 * Tests how a flat list of sections becomes groups, and what remains after a failed load. The
 * first test loads a plain file through the file manager. The second calls the parser and the
 * class directly on archives that it seals itself.
 */
#include "QvBackend/SFZ/QvSFZFile.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/SFZ/SfzText.h"
#include "support/Files.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

using namespace Sampler;
namespace SFZ = Qv::Backend::SFZ;

TEST(QvSFZFile, RegionsBelongToThePreviousGroupAndOverrideItsValues)
{
    const test::TempDir folder;
    // The curve section must neither change lovel of the group before it nor end that group: a.wav
    // and b.wav still belong to groups[1].
    test::writeFile(folder / "a.qv", "<region> sample=first.wav <group> lovel=1 hivel=64 <curve> lovel=9\n"
                                     "<region> sample=a.wav <region> sample=b.wav hivel=50 <group> lovel=65");

    const auto groups = QvBackendFileManager::getInstance().loadSFZFile(folder / "a.qv")->getGroups();

    ASSERT_EQ(groups.size(), 3u);
    EXPECT_TRUE(groups[0].opcodes.empty());
    EXPECT_EQ(groups[0].regions.at(0).at("sample"), "first.wav");
    EXPECT_TRUE(groups[2].regions.empty());
    const auto& group = groups[1];
    ASSERT_EQ(group.regions.size(), 2u);
    EXPECT_FALSE(group.regions[0].find("hivel"));
    // The first region takes 64 from its group, while b.wav has its own value, 50.
    EXPECT_EQ(group.valueFor(group.regions[0], "hivel"), "64");
    EXPECT_EQ(group.valueFor(group.regions[1], "hivel"), "50");
    EXPECT_EQ(group.valueFor(group.regions[1], "lovel"), "1");
    EXPECT_EQ(group.valueFor(group.regions[1], "trigger"), "");
}

TEST(QvSFZFile, AFileInsideAnArchiveIsReadWithItsKeyAndEveryFailureChangesNothing)
{
    const test::TempDir folder;
    const test::KeyPair keys, otherKeys;
    // The parser accepts no zero bytes, so good.qv can only be read because its five trailing
    // zeros are removed first. The text of cut.qv ends inside a header.
    const auto archive = test::sealedArchive(
        {{"Patches/good.qv", "<region> key=60" + std::string(5, '\0')}, {"Patches/cut.qv", "<region> key=60 <re"}},
        keys);
    // The second copy is first opened with the wrong key, whereas a.qvmeta has already been opened
    // with the right one.
    for (const char* name : {"a.qvmeta", "locked.qvmeta"})
        test::writeFile(folder / name, archive);
    test::writeFile(folder / "short.qvmeta", archive.substr(0, archive.size() / 2));

    const auto good = folder / "a.qvmeta/Patches/good.qv";
    EXPECT_EQ(SFZ::parseFileFromQvMeta(good, keys.publicText()), (SFZ::Sections{{"region", {{"key", "60"}}}}));
    QvSFZFile file;
    file.loadAndDecryptIfNeeded(good, keys.publicText());

    const std::pair<std::string, std::string> failures[] = {{"a.qvmeta/Patches/cut.qv", keys.publicText()},
                                                            {"a.qvmeta/Patches/none.qv", keys.publicText()},
                                                            {"locked.qvmeta/Patches/good.qv", otherKeys.publicText()},
                                                            {"short.qvmeta/Patches/good.qv", keys.publicText()},
                                                            {"none.qvmeta/Patches/good.qv", keys.publicText()},
                                                            {"none.qv", ""}};
    for (const auto& [path, key] : failures)
    {
        SCOPED_TRACE(path);
        EXPECT_FALSE(SFZ::parseFileFromQvMeta(folder / path, key));
        // SyntaxError derives from std::runtime_error, so this check also covers the parsing
        // failure.
        EXPECT_THROW(file.loadAndDecryptIfNeeded(folder / path, key), std::runtime_error);
        // The one region of good.qv came before any group header, so it sits in a single group
        // without opcodes.
        ASSERT_EQ(file.getGroups().size(), 1u);
        EXPECT_EQ(file.getGroups()[0].regions.at(0).at("key"), "60");
    }
}
