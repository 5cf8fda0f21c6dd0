// Tests that JUCE can find and open files whose names aren't valid UTF-8. Such names come from old archives.

#include "support/Files.h"

#include <juce_core/juce_core.h>

#include <gtest/gtest.h>

namespace
{

TEST(OldEncodings, AFileIsFoundWithItsNameExtensionAndFolder)
{
    const test::TempDir drive;
    // The byte E9 is an accented "e" in Latin-1, but on its own it isn't valid UTF-8.
    const auto folder = drive / "Caf\xe9";
    const std::string name = "Police \xe0 \xe9taler sur de grandes affiches.ttf";
    test::writeFile(folder + "/" + name, "");

    int count = 0;
    // The search must include subfolders, because the file isn't directly in `drive`.
    for (const auto& entry : juce::RangedDirectoryIterator(juce::File(drive.path().string()), true, "*affiches.ttf"))
    {
        const auto file = entry.getFile();
        EXPECT_EQ(file.getFileName().toStdString(), name);
        EXPECT_TRUE(file.hasFileExtension("ttf"));
        EXPECT_EQ(file.getParentDirectory().getFullPathName().toStdString(), folder);
        EXPECT_TRUE(file.existsAsFile());
        ++count;
    }
    // Without this check, the test would also pass if the search found nothing, because the loop
    // would never run.
    EXPECT_EQ(count, 1);

    // JUCE must reduce the two slashes to one without changing the bytes around them.
    const juce::File withTwoSlashes(juce::String::fromUTF8((folder + "//" + name).c_str()));
    EXPECT_EQ(withTwoSlashes.getFullPathName().toStdString(), folder + "/" + name);
}

TEST(OldEncodings, ThePathThatAFileChooserPrintsIsReadCorrectly)
{
    const test::TempDir folder;
    const std::string path = folder / "\xe0 la Caf\xe9";
    juce::ChildProcess chooser;
    // "echo" plays the part of the file chooser. The path is a separate argument, so its spaces
    // don't split it.
    ASSERT_TRUE(chooser.start(juce::StringArray("echo", juce::String::fromUTF8(path.c_str()))));
    // trim() removes the line break that "echo" adds, which would otherwise become part of the
    // file name.
    const juce::File chosen(chooser.readAllProcessOutput().trim());
    // The way through a URL and back must also restore the original bytes.
    EXPECT_EQ(juce::URL(chosen).getLocalFile().getFullPathName().toStdString(), path);
}

} // namespace
