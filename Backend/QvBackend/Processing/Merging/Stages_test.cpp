// Tests the stages of a merge that don't access any files.

#include "QvBackend/Processing/Merging/LayerLoudness.h"
#include "QvBackend/Processing/Merging/MicPositionMetadata.h"
#include "QvBackend/Processing/Merging/QvMicMergeProcessing.h"
#include "QvBackend/Processing/Merging/QvMicMerging.h"
#include "QvBackend/Processing/Merging/SampleMatching.h"
#include "QvBackend/Processing/Merging/SourceAnalysis.h"

#include "Backend/JSON/JSONData.h"

#include <gmock/gmock.h>

#include <cmath>

namespace Sampler::MicMerging
{
namespace
{

using testing::ElementsAre;
using testing::FloatNear;

auto throwsText(const std::string& text)
{
    return testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(text));
}

ArticulationData makeKey(const std::string& id, std::size_t layerCount = 0)
{
    return {{.id = id, .dynamicLayers = std::vector<DynamicLayer>(layerCount)}};
}

TEST(MergePaths, NewFilesAreStoredNextToTheSourcesAndInvalidCharactersAreReplaced)
{
    // The archives are nested here, and the outer one decides the folder: the new files go to
    // "/r/close mix", next to "/r/close". Each invalid character becomes one underscore, so a
    // backslash followed by "<" turns into "__". The dots stay.
    const auto root = instrumentRootFromMicPositionFilePath("/r/close/V.qvmeta/inner.qvmeta/V.qvmf");
    const auto paths = determineMicPositionFiles("../V\\<a>=b\n", "Close Mix", root);
    EXPECT_EQ(paths.sampleArchivePath, "/r/close mix/.._V__a__b_ - CLOSE MIX.qvarc");
    EXPECT_EQ(paths.micPositionFilePath, "/r/close mix/.._V__a__b_ - CLOSE MIX.qvmeta/.._V__a__b_ - CLOSE MIX.qvmf");
    EXPECT_EQ(instrumentRootFromMicPositionFilePath("/r/close/V.QVMETA/V.qvmf"), "");
}

TEST(MergePaths, TheSamplePrefixIsTheFileNameWithoutTheMicPosition)
{
    // The last " - " of the file name separates the prefix from the position title. The one in the
    // folder name doesn't count, and the dot in "Vln.1" doesn't start the extension.
    EXPECT_EQ(findSampleFilePrefix("..\\a - b.qvarc\\Vln.1 (ä) - Sus - Close.qvsound"), "Vln.1 (ä) - Sus");
    EXPECT_EQ(renamePatchFile("Long\\A - B - CLOSE.qv", "Room 2"), "Long\\A - B - ROOM 2.qv");
    for (const auto* name : {"", ".qvsound", "a.qvsound", "a - b/c.qvsound", " - b.qvsound", "a - .qvsound",
                             "a - b#.qvsound", "a - b.wav"})
        EXPECT_THAT([&] { findSampleFilePrefix(name); }, throwsText("cant determine prefix!\n" + std::string(name)))
            << name;
}

TEST(MergePaths, SamplePathsAreRelativeToThePatchAtEveryFolderDepth)
{
    // The path needs one step up for each folder of the patch and one more to leave the archive,
    // so "P/Q/a.qv" needs 3.
    for (const auto& [patch, steps] : {std::pair("a.qv", "..\\"), {"P/a.qv", "..\\..\\"}, {"P/Q/a.qv", "..\\..\\..\\"}})
        EXPECT_EQ(remapSampleFilename("x/C3 - CLOSE.qvsound", patch, "/r/V - MIX.qvarc", "Mix"),
                  steps + std::string("V - MIX.qvarc\\C3 - MIX.qvsound"));
}

TEST(MergeNames, ANameMustBeUniqueAndValidInAFileName)
{
    const std::vector<std::string> taken{"CLOSE"};
    EXPECT_EQ(findNameError("", taken), "Please enter a name.");
    EXPECT_EQ(findNameError("A - B", taken), "Please enter a name without ' - '.");
    // Sample names join prefix and title with " - ". With this title, "x - - B" would be split at
    // its last separator into "x -" and "B".
    EXPECT_EQ(findNameError("- B", taken), "Please enter a name without ' - '.");
    // Titles are written in capitals in file names, so "Close" and "CLOSE" would lead to the same
    // files.
    EXPECT_EQ(findNameError("Close", taken), "'Close' already exists. Please enter a unique name.");
    EXPECT_NE(findNameError("../up", taken), "");
    for (const auto* name : {" close", "A-B", "A -", "Tree & Out's"})
        EXPECT_EQ(findNameError(name, taken), "") << name;
}

TEST(SourceAnalysis, ANestedPatchUsesTheIdOfAnEarlierPatchWithTheSameFile)
{
    // The zone "a" refers to the same file as the articulation "a", but with another slash. The
    // two zones "z" have equal ids and different files. The two features have the same id, but
    // belong to different articulations.
    const JSONData document(R"({"patchesLocation": "P", "articulations": [
        {"articulationId": "a", "articulationTitle": "A", "filename": "sub\\a.qv", "legatoOptions":
            {"legatoZoneTypeFeatures": [{"id": 1, "title": "F", "filename": "f.qv"}]}},
        {"articulationId": "b", "articulationTitle": "B", "filename": "b.qv", "legatoOptions":
            {"legatoZoneTypeFeatures": [{"id": 1, "title": "F", "filename": "g.qv"}]}}],
      "polyMapPresets": [{"polyMapID": "a", "polyMapZoneSettings": [
        {"articulationId": "a", "articulationTitle": "A", "filename": "sub/a.qv"},
        {"articulationId": "z", "articulationTitle": "Z", "filename": "z.qv"},
        {"articulationId": "z", "articulationTitle": "Z", "filename": "y.qv"}]}]})");

    std::map<std::string, std::string> filesByKey;
    for (const auto& patch : collectArticulationData(document, "/m.qvmeta/m.qvmf"))
    {
        const auto path = removePrefixToQvmetaFile(getArticulationFilePath(patch.info)).string();
        // emplace() keeps an existing entry, so this fails if two patches with the same key have
        // different files.
        EXPECT_EQ(filesByKey.emplace(patch.keyId, path).first->second, path);
    }
    // Seven patches give six keys, because the zone "a" shares the key of the articulation "a".
    EXPECT_THAT(filesByKey, testing::SizeIs(6));
    EXPECT_THAT(filesByKey, testing::IsSupersetOf({testing::Pair("a", "P/sub/a.qv"), testing::Pair("b", "P/b.qv")}));
}

TEST(SourceAnalysis, APatchOutsideTheArchiveIsRefused)
{
    const JSONData document(
        R"({"articulations": [{"articulationId": "a", "articulationTitle": "A", "filename": "../../a - B.qv"}]})");
    EXPECT_THAT([&] { collectArticulationData(document, "/r/m.qvmeta/m.qvmf"); }, throwsText("packed in archives"));
}

TEST(SourceAnalysis, TheFirstSourceWithAnArticulationDefinesItsDynamicLayers)
{
    const auto offer = [](const std::string& id, std::size_t layerCount, const std::string& path) {
        return SourceArticulationData{makeKey(id, layerCount), path};
    };
    const SourceInformation close{{"close"}, {}, {offer("sus", 2, "sus1")}};
    const SourceInformation room{{"room"}, {}, {offer("Stac", 1, "stac2"), offer("sus", 3, "sus2")}};

    std::string listed;
    for (const auto& [key, sources] : sortSourceInformationByArticulationId(std::array{close, room}))
        for (const auto& source : sources)
            listed += source.filePath + "/" + std::to_string(getDynamicLayerCount(key)) + " ";
    // "sus2" is listed with 2 layers although its own source offers 3. "Stac" exists in the second
    // source alone, and is still included because it isn't nested.
    EXPECT_EQ(listed, "stac2/1 sus1/2 sus2/2 ");
    EXPECT_THAT(
        [&] {
            sortSourceInformationByArticulationId(std::array{close, close});
        },
        throwsText("already present"));
}

TEST(SampleMatching, OnlySamplesThatTheFirstSourceContainsAreMixed)
{
    const auto match = [](std::vector<SampleCandidate> second)
    {
        // The first source has just the sample "b1" with the prefix "b" in layer 1. The parameter
        // supplies the second source, and must be sorted by prefix.
        const ArticulationMixSourceMap sources{
            {makeKey("sus"), {{{}, {{"b1", "b", 1}}}, {{.filePath = "room.qv"}, second}}}};
        return createSampleMixQueue(matchSourceSamplesCreateMixMap(sources, "Close Mix"));
    };
    const auto queue = match({{"a2", "a", 0}, {"b2", "b", 1}});
    ASSERT_EQ(queue.size(), 1u);
    EXPECT_EQ(queue[0].destinationName, "b - CLOSE MIX.qvsound");
    EXPECT_EQ(queue[0].sources.at(1).samplePath, "b2");

    // The search for "b" stops at "c" here instead of at the end of the list, so this case depends
    // on the comparison of the prefixes.
    EXPECT_THAT([&] { match({{"c2", "c", 1}}); }, throwsText("content bug!\nroom.qv has no sample that matches b1"));
    EXPECT_THAT([&] { match({{"b2", "b", 0}}); }, throwsText("Mismatched dynamic layer!\nb1\nb2"));
}

TEST(SampleMatching, ForEachNameTheJobWithTheMostSourcesIsKept)
{
    // The name "x" has jobs with 1, 2 and 2 sources. The larger two tie, and the articulation "b"
    // comes before "c", so "first" wins. The job "w" is sorted before "x", which is why the
    // sources are read at index 1.
    const auto queue = createSampleMixQueue({{makeKey("a"), {{"x", 0, {{"one"}}}, {"w"}}},
                                             {makeKey("b"), {{"x", 0, {{"first"}, {}}}}},
                                             {makeKey("c"), {{"x", 0, {{"second"}, {}}}}}});
    ASSERT_EQ(queue.size(), 2u);
    EXPECT_EQ(queue[1].sources.at(0).samplePath, "first");
}

TEST(Mixing, TheBalanceOnlyAttenuatesTheOppositeChannel)
{
    // A balance of -50 halves the right channel from 2 to 1, and 75 leaves a quarter of the left
    // channel, 0.5. NAN has the same effect as 0.
    for (const auto& [balance, left, right] : {std::tuple(-100.0f, 2.0f, 0.0f),
                                               {-50.0f, 2.0f, 1.0f},
                                               {0.0f, 2.0f, 2.0f},
                                               {75.0f, 0.5f, 2.0f},
                                               {NAN, 2.0f, 2.0f}})
        EXPECT_THAT(MicMergeProcessing::calculateScaleFactors({2.0f, balance}),
                    ElementsAre(FloatNear(left, 1e-6f), FloatNear(right, 1e-6f)))
            << balance;
}

TEST(Mixing, QuietValuesAreNotLostToRounding)
{
    // The squares add up to 1 + 99,999 * 1e-8, about 1.001. Float values just above 1 are about
    // 1e-7 apart, so adding 1e-8 to a float sum of 1 would change nothing. The function divides by
    // the number of values, and the test multiplies by it again.
    std::vector<float> values(100'000, 1e-4f);
    values.front() = -1.0f;
    EXPECT_NEAR(MicMergeProcessing::calculateWeightedSquareSum(values) * 100'000, 1.001, 1e-5);
}

TEST(LayerLoudness, SamplesAreWeightedByTheirLengthAndEmptySamplesAreIgnored)
{
    const std::vector<MixedSample> samples{{"a", 100, 0.01f}, {"b", 300, 0.04f}, {"empty", 0, NAN}, {"noise", 9, 1.0f}};
    const auto measure = [&](std::vector<SampleMixJob> jobs) {
        return processLayerLoudness(samples, {{makeKey("sus", 2), jobs}}).begin()->second;
    };
    const std::vector<MixJobSource> one(1);

    // Layer 1 gives (100 * 0.01 + 300 * 0.04) / 400 = 0.0325, with a square root of 0.1803. The
    // NAN of the empty sample would spoil this sum even with a weight of 0. "noise" belongs to no
    // layer and isn't counted. Layer 0 has no samples and gets 0.
    EXPECT_THAT(measure({{"a", 1, one}, {"b", 1, one}, {"empty", 1, one}, {"noise", noDynamicLayer, one}}),
                ElementsAre(0.0f, FloatNear(0.1803f, 1e-4f)));
    // The articulation has 2 layers, so 1 is the highest valid index.
    EXPECT_THAT([&] { measure({{"a", 2, one}}); }, throwsText("dynamic layer"));
    EXPECT_THAT([&] { measure({{"c", 0, one}}); }, throwsText("Required sample not found"));
    EXPECT_EQ(formatFloatValue(0.25f), "0.25" + std::string(30, '0'));
}

} // namespace
} // namespace Sampler::MicMerging
