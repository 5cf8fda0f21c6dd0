// Tests the order of the folders in each library: a folder may only include headers from earlier folders. The linker
// can't check this, because all of these folders belong to the same library.

#include "support/Files.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <sstream>

namespace
{

namespace fs = std::filesystem;
using Names = std::vector<std::string>;

/// Returns false for tests, benchmarks and their helper files. They may include anything.
bool isProductCode(const fs::path& file)
{
    const auto stem = file.stem().string();
    return (file.extension() == ".h" || file.extension() == ".cpp") && !stem.ends_with("_test") &&
           !stem.ends_with("_bench") && std::count(file.begin(), file.end(), "testing") == 0;
}

/// Returns the headers in the folder `root` that the file includes. Their paths are relative to `root`. For example, if
/// `prefix` is "QvBackend/", the line `#include "QvBackend/User/A.h"` gives the path "User/A.h".
std::vector<fs::path> listIncludesBelow(const fs::path& root, const std::string& prefix, const fs::path& file)
{
    const auto directive = "#include \"" + prefix;
    std::vector<fs::path> includes;
    std::istringstream lines(test::readFile(root / file));
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(directive))
            includes.emplace_back(line.substr(directive.size(), line.rfind('"') - directive.size()));
    return includes;
}

/// Returns an error message for each file that includes a header from a later folder in `order`, and for each file
/// whose folder is missing in `order`. Files directly in `root` come before all folders.
Names findWrongIncludes(const fs::path& root, const std::string& prefix, const Names& order)
{
    const auto getPlace = [&](const fs::path& file)
    { return file.has_parent_path() ? std::ranges::find(order, file.begin()->string()) - order.begin() : -1; };

    Names faults;
    for (const auto& entry : fs::recursive_directory_iterator(root))
    {
        const auto file = entry.path().lexically_relative(root);
        if (!isProductCode(file))
            continue;

        if (getPlace(file) == std::ssize(order))
            faults.push_back(file.string() + " lies in a folder that has no place in the order");
        for (const auto& included : listIncludesBelow(root, prefix, file))
            if (getPlace(included) > getPlace(file))
                faults.push_back(file.string() + " includes " + included.string());
    }
    return faults;
}

const fs::path sourceFolder = VESK_SOURCE_FOLDER;

// docs/architecture.md explains the order of the folders.

TEST(IncludeOrder, AModelIncludesOnlyTheFoldersBeforeItsOwn)
{
    EXPECT_THAT(findWrongIncludes(sourceFolder / "Backend/QvBackend", "QvBackend/",
                                  {"SFZ", "Patch", "ModelTree", "Files", "User", "Console", "Devices", "Shop",
                                   "Library", "Download", "Processing", "Articulation", "Microphone", "Scripting",
                                   "Instrument", "Sampler"}),
                testing::IsEmpty());
}

TEST(IncludeOrder, APageIncludesOnlyTheFoldersBeforeItsOwn)
{
    EXPECT_THAT(findWrongIncludes(sourceFolder / "Frontend/QvFrontend", "QvFrontend/",
                                  {"Toolkit", "Keyboard", "ArticulationOptions", "ArticulationMap", "Library", "Search",
                                   "Download", "Performance", "Mixer", "Options", "Shop", "HeaderBar", "Console",
                                   "MissingFiles", "Commander", "MainWindow"}),
                testing::IsEmpty());
}

TEST(IncludeOrder, TheEngineIncludesOnlyTheFoldersBeforeItsOwn)
{
    const auto faults = findWrongIncludes(
        sourceFolder / "playback-engine", "",
        {"runtime", "dsp", "effects", "mixer", "streaming", "sfz", "midi", "music", "playback", "project"});

    // The public headers, whose names begin with "velmo_", aren't in any folder. They may include headers from all
    // folders, because they need structures that are defined there.
    EXPECT_THAT(faults, testing::Each(testing::StartsWith("velmo_")));
}

TEST(IncludeOrder, AWrongIncludeAndAStrayFolderAreFound)
{
    const test::TempDir folder;
    const auto root = folder.path() / "Root";
    for (const auto* file : {"Low/A.cpp", "Low/A_test.cpp", "Low/testing/Rig.h", "High/B.cpp", "Stray/C.h"})
        test::writeFile(root / file, "#include \"Root/High/B.h\"\n");

    EXPECT_THAT(findWrongIncludes(root, "Root/", {"Low", "High"}),
                testing::UnorderedElementsAre("Low/A.cpp includes High/B.h", testing::StartsWith("Stray/C.h lies")));
}

} // namespace
