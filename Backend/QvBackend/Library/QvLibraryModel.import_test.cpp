#include "QvBackend/Library/testing/TestLibrary.h"

#include "Backend/Model/Subscription.h"
#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Library/QvLibraryError.h"
#include "QvBackend/Library/ReplacedContent.h"
#include "support/Meanwhile.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using enum QvLibraryInstallationStatus;
using test::idsOf;
using test::micPositionText;
using test::named;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::ThrowsMessage;

const std::string INSTRUMENT = "offlineFallback.instrument.instrument";
const std::string COLLECTION = "offlineFallback.instrument.collection.collection";

struct LibraryImport : testing::Test, test::TestLibrary
{
    std::string write(const std::string& name, const std::string& text) const
    {
        test::writeFile(content / name, text);
        return content / name;
    }
};

TEST_F(LibraryImport, AnUnknownInstrumentIsCreatedFromTheOfflineFallbackInTheFile)
{
    import(micPositionText({{INSTRUMENT + "SortIndex", "4"},
                            {INSTRUMENT + "Folder", "High"},
                            {COLLECTION + "SmallThumbnailFilename", "s.png"},
                            {"articulations[0].mainOptions.canAutoSustain", "true"},
                            {"articulations[0].legatoOptions.canUseAdaptiveLegato", "false"},
                            { "articulations[0].legatoOptions.legato",
                              "true" }}));

    const auto collection = library.tryGetSeriesWithId("one")->tryGetCollectionWithId("strings");
    EXPECT_EQ(collection->title.get(), "Collection");
    EXPECT_EQ(collection->smallThumbnailFilename.get(), content / "Images/s.png");
    EXPECT_EQ(collection->bigThumbnailFilename.get(), "");

    const auto instrument = collection->tryGetInstrumentWithId("violins");
    EXPECT_EQ(instrument->title.get(), "Instrument");
    EXPECT_EQ(instrument->folder.get(), "High");
    EXPECT_EQ(instrument->sortIndex.get(), 4);
    EXPECT_EQ(instrument->color.get(), 7);
    EXPECT_TRUE(instrument->articulations.at(0)->autoSustain.get());
    EXPECT_FALSE(instrument->articulations.at(0)->legatoActiveOnDefault.get());
    EXPECT_EQ(instrument->getInstrumentDefinition()->getMicPositionFileAt(0)->getFilePath(), content / "X.qvmf");

    const auto position = instrument->tryGetMicPositionWithId("close");
    EXPECT_EQ(position->origin.get(), "test");
    EXPECT_EQ(position->installedInstrumentVersion.get(), "1.2");
    EXPECT_EQ(library.getInstallationStatus(), IMPORTED);
    EXPECT_THAT(test::findLibraryFiles(), IsEmpty());
}

TEST_F(LibraryImport, LegatoIsOffByDefaultIfTheFileAllowsItButDoesNotEnableIt)
{
    import(micPositionText({{ "articulations[0].legatoOptions.canUseAdaptiveLegato", "true" }}));
    EXPECT_FALSE(library.getAllInstruments().at(0)->articulations.at(0)->legatoActiveOnDefault.get());
}

TEST_F(LibraryImport, AnImportReplacesTheTitlesOfACollectionButKeepsOtherTextsAndAShopThumbnail)
{
    const auto series = named(library.addSeries(), "one");
    const auto collection = named(series->addCollection(), "strings");
    for (auto* text : {&series->genre, &collection->subtitle, &collection->city, &collection->smallThumbnailFilename,
                       &collection->thumbnailImageSignature})
        text->set("old");

    import(micPositionText({{ COLLECTION + "SmallThumbnailFilename", "s.png" }}));

    EXPECT_THAT(library.getAllCollections(), ElementsAre(collection));
    EXPECT_EQ(series->title.get(), "");
    EXPECT_EQ(collection->subtitle.get(), "");
    for (const auto* text : {&series->genre, &collection->city, &collection->smallThumbnailFilename})
        EXPECT_EQ(text->get(), "old");
}

TEST_F(LibraryImport, AKnownInstrumentGainsPositionsAndKeepsItsTexts)
{
    const auto instrument = addInstrument("violins");
    for (const auto& [id, sortIndex] : {std::pair{"tree", "2"}, {"close", "1"}, {"spot", "1"}, {"tree", "3"}})
        import(micPositionText({{"micPositionId", id},
                                {"micPositionSortIndex", sortIndex},
                                { INSTRUMENT + "SortIndex",
                                  sortIndex }}));

    EXPECT_THAT(idsOf(instrument->micPositions.snapshot()), ElementsAre("close", "spot", "tree"));
    EXPECT_EQ(instrument->title.get(), "violins");
    EXPECT_EQ(instrument->sortIndex.get(), 2);
    EXPECT_EQ(instrument->articulations.size(), 1u);
    EXPECT_EQ(library.series.size(), 1u);
}

TEST_F(LibraryImport, ArticulationsAndPresetsAreMatchedByIdAndThenByTitle)
{
    const auto instrument = addInstrument("violins");
    named(instrument->addArticulation(), "unlisted");
    instrument->addArticulation()->title.set("Sustain");
    const auto preset = instrument->addPolyMapPreset();
    preset->title.set("Old");
    preset->insertAfterArticIdx.set(5);

    import(micPositionText({{"articulations[0].legatoOptions.canUseAdaptiveLegato", "true"},
                            {"articulations[0].legatoOptions.legato", "true"},
                            {"polyMapPresets[0].polyMapID", "other"},
                            {"polyMapPresets[0].title", "Old"},
                            {"polyMapPresets[0].insertAfterArticIdx", "0"},
                            {"polyMapPresets[1].polyMapID", "new"},
                            {"polyMapPresets[1].title", "New"},
                            { "polyMapPresets[1].insertAfterArticIdx",
                              "1" }},
                           false));

    EXPECT_THAT(idsOf(instrument->articulations.snapshot()), ElementsAre("unlisted", "sus"));
    EXPECT_TRUE(instrument->articulations.at(1)->legatoActiveOnDefault.get());
    ASSERT_THAT(idsOf(instrument->polyMapPresets.snapshot()), ElementsAre("other", "new"));
    EXPECT_EQ(instrument->polyMapPresets.at(0)->insertAfterArticIdx.get(), 5);
    EXPECT_EQ(instrument->polyMapPresets.at(1)->insertAfterArticIdx.get(), 1);
}

TEST_F(LibraryImport, ArticulationsWithTheSameTitleAreAllListed)
{
    for (int time = 0; time < 2; ++time)
    {
        import(micPositionText({{"articulations[1].articulationId", "second"},
                                {"articulations[1].articulationTitle", "Sustain"},
                                {"articulations[1].mainOptions", ""},
                                { "articulations[1].dynamicsOptions.dynamicLayers",
                                  "" }}));
        import(micPositionText({{"micPositionId", "room"}, { "articulations[0].articulationId", "only here" }}));
    }
    const auto instrument = library.getAllInstruments().at(0);
    EXPECT_THAT(idsOf(instrument->articulations.snapshot()), ElementsAre("sus", "second", "only here"));
}

TEST_F(LibraryImport, ReplacedFilesAreListedIfTheyStillExist)
{
    const auto describe = [&](const std::string& name, const test::Fields& changes = {})
    {
        const auto path = write(name, micPositionText(changes));
        return describeReplacements(library, *QvBackendFileManager::getInstance().loadMicPositionFile(path));
    };
    import(micPositionText(), "old.qvmf");
    EXPECT_EQ(describe("old.qvmf"), "");
    EXPECT_EQ(describe("new.qvmf", {{"micPositionId", "room"}}), "");
    EXPECT_THAT(describe("new.qvmf"), HasSubstr(content / "old.qvmf"));
    std::filesystem::remove(content / "old.qvmf");
    EXPECT_EQ(describe("new.qvmf"), "");

    EXPECT_EQ(describe("new.qvmf",
                       {{"articulations[1].articulationId", "sus"}, {"articulations[1].articulationTitle", "Trill"}}),
              "articulations[1] replaces articulations[0]: both have the articulationId \"sus\".\n");
}

TEST_F(LibraryImport, ARefusedFileChangesNothing)
{
    library.importMicPositionFile(QvMicPositionFile(), true);
    EXPECT_THAT([&] { import(micPositionText({}, false)); },
                ThrowsMessage<QvLibraryError>(HasSubstr("does not contain an offline fallback section.")));
    EXPECT_THROW(import(micPositionText({{"polyMapPresets[0].title", "No id"}})), InvalidJSONPathError);
    EXPECT_THROW(import(micPositionText({{"micPositionSortIndex", "99999999999"}})), std::runtime_error);

    for (const auto* key : {"micPositionId", "instrument.instrumentId"})
        for (const auto* id : {"..", ".", "a/../b", "/a", "a/", "a//b", "..\\a"})
            EXPECT_THAT(
                [&] {
                    import(micPositionText({{ key, id }}));
                },
                ThrowsMessage<QvLibraryError>(HasSubstr("Cannot import file.")))
                << id;

    library.readonly.set(true);
    EXPECT_THROW(import(micPositionText()), QvReadonlyFileError);
    library.readonly.set(false);

    EXPECT_TRUE(library.series.empty());
    EXPECT_THAT(test::findLibraryFiles(), IsEmpty());
    EXPECT_NO_THROW(import(micPositionText({{"instrument.instrumentId", "a/b..c"}})));
}

TEST_F(LibraryImport, ManyFilesAreSavedAndIndexedOnceAtTheEndEvenAfterAnError)
{
    const auto instrument = [&](const std::string& id, bool withFallback = true) {
        return write(id + ".qvmf", micPositionText({{"instrument.instrumentId", id}}, withFallback));
    };
    const std::vector paths{instrument("a"), write("invalid.qvmf", "{}"), instrument("b"), instrument("bad", false),
                            instrument("c")};

    std::vector<bool> validity;
    const auto onLoaded = [&](const std::string&, bool isValid)
    {
        validity.push_back(isValid);
        EXPECT_THAT(test::findLibraryFiles(), IsEmpty());
    };
    EXPECT_THROW(library.importMicPositionFiles(paths, onLoaded), QvLibraryError);

    EXPECT_THAT(validity, ElementsAre(true, false, true, true));
    EXPECT_THAT(idsOf(QvLibraryModel().getAllInstruments()), ElementsAre("a", "b"));
    EXPECT_THAT(library.searchLibrary("sustain"), SizeIs(2));

    library.importMicPositionFiles({paths.back()});
    EXPECT_THAT(QvLibraryModel().getAllInstruments(), SizeIs(3));
    EXPECT_THAT(library.searchLibrary("sustain"), SizeIs(3));
}

TEST_F(LibraryImport, OtherThreadsMaySaveAndSearchDuringAnImport)
{
    std::jthread other(
        [&](const std::stop_token& stop)
        {
            while (!stop.stop_requested())
            {
                library.saveToFileAndIndex();
                library.searchLibrary("sustain");
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
    for (int number = 0; number < 20; ++number)
        library.importMicPositionFiles(
            {write("X.qvmf", micPositionText({{"instrument.instrumentId", std::to_string(number)}}))});
    other = {};

    EXPECT_THAT(QvLibraryModel().getAllInstruments(), SizeIs(20));
    EXPECT_THAT(library.searchLibrary("sustain"), SizeIs(20));
    EXPECT_THAT(reports.messages(), IsEmpty());
}

TEST_F(LibraryImport, ASaveOnAnotherThreadNeverContainsHalfAnImport)
{
    std::future<void> saving;
    const Subscription firstStep(library.series.added,
                                 [&](std::size_t) { saving = test::tryToInterrupt([&] { library.saveToFile(); }); });
    import(micPositionText({}));
    ASSERT_TRUE(saving.valid());
    saving.get();
    EXPECT_THAT(idsOf(QvLibraryModel().getAllInstruments()), ElementsAre("violins"));
}

} // namespace
} // namespace Sampler
