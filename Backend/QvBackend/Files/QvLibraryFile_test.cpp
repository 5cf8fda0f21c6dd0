#include "QvBackend/Files/QvLibraryFile.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;

std::string libraryWith(const std::string& collection)
{
    return R"({"series": [{"id": "s", "title": "S", "collections": [)" + collection + "]}]}";
}

TEST(QvLibraryFile, TheFormatVersionMayBeMissingButNotUnknown)
{
    const std::string unknown =
        "Field 'fileFormatVersion' holds a file format version unknown to this version of the sampler.";
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {"", {}},
        {R"("fileFormatVersion": 1.0,)", {}},
        {R"("fileFormatVersion": "1.00",)", {unknown}},
        {R"("fileFormatVersion": "abc",)", {"Field 'fileFormatVersion' is required to be a version number."}},
    };
    for (const auto& [member, errors] : cases)
    {
        QvLibraryFile file;
        EXPECT_EQ(file.loadData("{" + member + R"("series": []})"), errors.empty()) << member;
        EXPECT_EQ(file.getValidationErrors(), errors);
    }
}

TEST(QvLibraryFile, EveryLevelOfTheTreeIsExaminedDepthFirst)
{
    QvLibraryFile file;
    EXPECT_FALSE(file.loadData(libraryWith(R"({"id": "c", "title": "C", "city": "", "instruments": [
        {"id": "i", "title": "I", "sortIndex": 0, "articulations": [{"id": "a"}],
         "micPositions": [{"id": "m", "title": "M", "installed": "yes"}]}]})")));

    const std::string collection = "Field 'series[0].collections[0].";
    EXPECT_THAT(file.getValidationErrors(),
                ElementsAre(collection + "city' is required to be a non-empty string.",
                            collection + "instruments[0].color' is mandatory but is missing.",
                            collection + "instruments[0].micPositions[0].installed' is required to be a boolean.",
                            collection + "instruments[0].articulations[0].title' is mandatory but is missing."));
}

TEST(QvLibraryFile, AMissingArrayAddsAValidationErrorAndThrowsAnException)
{
    QvLibraryFile file;
    EXPECT_THROW(file.loadData(libraryWith(R"({"id": "c", "title": "C"})")), InvalidJSONPathError);
    EXPECT_FALSE(file.isValid());
    EXPECT_THAT(file.getValidationErrors(),
                ElementsAre("Node 'series[0].collections[0].instruments' is mandatory but is missing."));
}

} // namespace
} // namespace Sampler
