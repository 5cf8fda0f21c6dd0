// Tests that no two classes have the same name. If two files contain different classes with the same name, the compiler
// reports no error, and the linker uses the constructor of one class for both.

#include "support/Files.h"

#include <gmock/gmock.h>

#include <map>
#include <ranges>
#include <regex>
#include <set>
#include <sstream>

namespace
{

namespace fs = std::filesystem;
using Names = std::vector<std::string>;

/// Returns the full names of all classes in a source text that could conflict with classes in other files. Nested
/// classes, which are indented, and classes in unnamed namespaces are left out.
std::set<std::string> findClasses(const std::string& text)
{
    static const std::regex definition(R"((?:class|struct) (?:\[\[.*\]\] )?(\w+)(?: final)?(?: [:{].*)?)");
    constexpr std::string_view ownNames = "namespace";

    std::set<std::string> classes;
    Names scopes;
    std::istringstream lines(text);
    for (std::string line, before; std::getline(lines, line); before = line)
    {
        if (line == "{")
            scopes.push_back(before);
        else if (line.starts_with('}') && !scopes.empty())
            scopes.pop_back();

        std::smatch match;
        if (!std::regex_match(line, match, definition) || std::ranges::count(scopes, ownNames) > 0)
            continue;
        std::string name = match[1];
        for (const auto& scope : scopes | std::views::reverse)
            name.insert(0, scope.substr(ownNames.size() + 1) + "::");
        classes.insert(name);
    }
    return classes;
}

Names findSharedNames(const fs::path& root)
{
    std::map<std::string, Names> filesByClass;
    for (fs::recursive_directory_iterator entry(root), end; entry != end; ++entry)
    {
        const auto& path = entry->path();
        if (entry.depth() == 0 && (path.filename() == "build" || path.filename().native().starts_with('.')))
            entry.disable_recursion_pending();
        else if (path.extension() == ".h" || path.extension() == ".cpp")
            for (const auto& name : findClasses(test::readFile(path)))
                filesByClass[name].push_back(path.lexically_relative(root));
    }

    Names faults;
    for (const auto& [name, files] : filesByClass)
        if (files.size() > 1)
            faults.push_back(name + " is in " + files[0] + " and in " + files[1]);
    return faults;
}

TEST(ClassNames, EachBelongsToOneClass)
{
    EXPECT_THAT(findSharedNames(VESK_SOURCE_FOLDER), testing::IsEmpty());
}

TEST(ClassNames, ANameThatTwoFilesShareIsFoundUnlessItIsPrivate)
{
    const test::TempDir folder;
    test::writeFile(folder / "A.h", "namespace N\n{\nclass Other;\n\nclass Shared : Base\n{\n};\n\n} // namespace N\n");
    test::writeFile(folder / "B.h",
                    "namespace N\n{\n\nstruct Shared\n{\n};\n\n} // namespace N\n\nclass Other\n{\n};\n");
    test::writeFile(folder / "C.cpp", "namespace N\n{\nnamespace\n{\n\nclass Other\n{\n};\n\n} // namespace\n}\n");
    test::writeFile(folder / "D.cpp",
                    "namespace N\n{\n\nclass Other\n{\n};\n\nstruct Other::Shared : N::Base\n{\n};\n}\n");
    EXPECT_THAT(findSharedNames(folder.path()), testing::ElementsAre(testing::StartsWith("N::Shared is in ")));
}

} // namespace
