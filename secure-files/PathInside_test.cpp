/*
 * Builds a real folder with links that lead inside, outside and nowhere, and checks which entry
 * names are accepted.
 */
#include "PathInside.h"

#include "support/Files.h"

#include <gtest/gtest.h>

using securefilesystem::pathInside;
using namespace std::string_literals;
namespace fs = std::filesystem;

TEST(PathInside, RejectsPathsThatLeaveTheFolder)
{
    const test::TempDir root;
    const auto folder = root.path() / "to";
    fs::create_directories(folder / "sub");
    fs::create_directories(root / "too");
    fs::create_symlink("../too", folder / "out");
    fs::create_symlink("../nowhere", folder / "dangling");
    fs::create_symlink("sub", folder / "in");

    // The suffix `s` keeps the null character inside "..\0x", where a plain literal would end
    // early. "sub/../x" is refused although it would stay inside.
    for (const auto& name : {""s, "/x"s, "\\x"s, "C:\\x"s, ".."s, "../x"s, "a\\..\\..\\x"s, "sub/../x"s, "..\0x"s,
                             "out/x"s, "./out/"s, "dangling"s})
        EXPECT_EQ(pathInside(folder, name), std::nullopt) << name;

    // Only a step that is exactly ".." is refused, so "..x" is an ordinary name.
    EXPECT_EQ(pathInside(folder, "new\\..x"), folder / "new/..x");
    EXPECT_EQ(pathInside(folder, "in/x"), folder / "in/x");
    EXPECT_EQ(pathInside(folder / "missing", "x"), folder / "missing/x");
}
