#include "support/Files.h"

#include <juce_graphics/juce_graphics.h>

#include <BinaryData.h>
#include <gmock/gmock.h>

namespace
{

TEST(SystemFonts, AFontFileMayHaveANameInAnOldEncoding)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    const test::TempDir folder;
    for (int number = 0; number < 8; ++number)
        test::writeFile(folder / ("Police " + std::to_string(number) + " \xe0 \xe9taler sur de grandes affiches.ttf"),
                        {BinaryData::Hind_400Regular_ttf, BinaryData::Hind_400Regular_ttfSize});

    juce::Typeface::scanFolderForFonts(juce::File(folder.path().string()));
    EXPECT_TRUE(juce::Font::findAllTypefaceNames().contains("Hind"));
}

} // namespace
