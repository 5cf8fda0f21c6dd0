#include "QvBackend/Files/QvUserContextFile.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/Files.h"

#include <gmock/gmock.h>

namespace Sampler
{

TEST(QvUserContextFile, NeedsTheKeyAndTheSystemName)
{
    QvUserContextFile file;
    EXPECT_TRUE(file.loadData(R"({"apiKey": "k", "systemName": "s", "commanderPort": -1})"));
    EXPECT_FALSE(file.loadData("{}"));
    EXPECT_THAT(file.getValidationErrors(), testing::ElementsAre("Field 'apiKey' is mandatory but is missing.",
                                                                 "Field 'systemName' is mandatory but is missing."));
}

TEST(QvUserContextFile, OnlyItsOwnerMayReadItWhateverLayThereBefore)
{
    const test::TempDir folder;
    test::writeFile(folder / "User.json", "{}");
    test::writeFile(folder / "User.json.new", "{}");

    EXPECT_TRUE(QvUserContextFile().save(folder / "User.json"));
    EXPECT_EQ(QvBackendFileManager::getFilePermissions(folder / "User.json"), "600");
}

} // namespace Sampler
