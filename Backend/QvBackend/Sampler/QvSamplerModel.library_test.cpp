#include "QvBackend/Sampler/QvSamplerModel.h"

#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/Microphone/QvMicPositionRemote.h"
#include "QvBackend/Sampler/Loading/testing/LoadingFixture.h"

namespace Sampler
{
namespace
{

struct SamplerLibraryTest : test::WithoutLibraryFiles, test::LoadingFixture
{
    QvLibraryModel& library = model.getLibraryModel();
};

TEST_F(SamplerLibraryTest, InstalledMicPositionsAreReportedIfTheirFileOrArchiveIsMissing)
{
    test::writeFile(folder / "plain.qvmf", "");
    test::writeFile(folder / "packed.qvmeta", "");
    test::writeFile(folder / "folder.qvmeta/inside.qvmf", "");

    const auto violin = library.addSeries()->addCollection()->addInstrument();
    violin->id.set("violin");
    violin->title.set("Violin");
    for (const auto& [id, path] : {std::pair{"plain", "plain.qvmf"},
                                   {"packed", "packed.qvmeta/inside.qvmf"},
                                   {"folder", "folder.qvmeta/inside.qvmf"},
                                   {"gone", "gone.qvmf"},
                                   {"uninstalled", "gone.qvmf"}})
    {
        const auto position = violin->addMicPosition();
        position->id.set(id);
        position->title.set(std::string("Mic ") + id);
        position->filePath.set(folder / path);
        position->installed.set(!position->id.equals("uninstalled"));
    }

    std::vector<std::string> announced;
    const auto& missing = model.missingFilesOfLastCheck;
    const Subscription listener(missing, [&] { announced.push_back(missing.get().joinIntoString(" ").toStdString()); });
    EXPECT_FALSE(model.checkForMissingFiles(violin.get()));
    EXPECT_FALSE(model.checkForMissingFiles(violin.get()));
    EXPECT_TRUE(model.checkForMissingFiles(nullptr));
    const auto keys = "violin___folder violin___gone";
    EXPECT_THAT(announced, testing::ElementsAre(keys, "", keys, ""));

    juce::StringArray names;
    std::vector<std::weak_ptr<QvLibraryMicPositionModel>> positions;
    model.getMissingSamplesArrays({"violin___gone", "viola___gone"}, names, positions);
    EXPECT_EQ(names.joinIntoString("|").toStdString(), "Violin - Mic gone");
    ASSERT_EQ(positions.size(), 1u);
    EXPECT_EQ(positions[0].lock(), violin->tryGetMicPositionWithId("gone"));
}

TEST_F(SamplerLibraryTest, AnImportedMicPositionPlaysOnlyTheArticulationsThatAreLoaded)
{
    const auto paths = content::writeTestTone(folder.path());
    const auto definition = QvBackendFileManager::getInstance().loadInstrumentDefinition({paths[0]});
    const auto instrument = model.loadInstrument(*definition, {.ids = {"stac", "pm"}}).instrument;
    const auto children = listChildren(*instrument);

    EXPECT_FALSE(model.importMicPositionIntoLibrary("testtone", {}, folder / "gone.qvmf"));
    EXPECT_TRUE(library.series.empty());

    ASSERT_TRUE(model.importMicPositionIntoLibrary("testtone", {}, paths[1]));
    EXPECT_EQ(listChildren(*instrument), children);
    EXPECT_EQ(model.micPositionRemotes.size(), 2u);
    EXPECT_EQ(listHeard(play()[1]), "stac");
    EXPECT_NE(QvLibraryModel().tryGetMicPositionWithKey("testtone", instrument->micPositions.at(1)->id.get()), nullptr);
}

TEST_F(SamplerLibraryTest, EveryAttemptToUpdateAReadOnlyLibraryNotifiesListeners)
{
    library.readonly.set(true);
    int notices = 0;
    const Subscription listener(library.readonly, [&] { ++notices; });
    EXPECT_FALSE(model.updateLibraryIfNotDoneSinceStart());
    EXPECT_FALSE(model.updateLibraryIfNotDoneSinceStart());
    EXPECT_EQ(notices, 2);
}

} // namespace
} // namespace Sampler
