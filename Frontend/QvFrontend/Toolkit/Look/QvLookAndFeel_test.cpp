#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

#include "QvFrontend/Toolkit/Look/DefaultLook.h"
#include "QvFrontend/Toolkit/Look/SelfStyled.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct LookTest : testing::Test, test::Screen
{
    QvLookAndFeel look;
};

bool hasBlack(juce::Component& component, juce::Rectangle<int> area)
{
    const auto image = component.createComponentSnapshot(area);
    for (int y = 0; y < image.getHeight(); ++y)
        for (int x = 0; x < image.getWidth(); ++x)
            if (image.getPixelAt(x, y).getBrightness() < 0.25f)
                return true;
    return false;
}

juce::Image paintImage(int width, int height, const std::function<void(juce::Graphics&)>& paint)
{
    juce::Image image(juce::Image::ARGB, width, height, true);
    juce::Graphics graphics(image);
    paint(graphics);
    return image;
}

TEST(Palette, InvalidColourNumbersReturnTransparentOrTheFirstEntry)
{
    EXPECT_EQ(QvLookAndFeel::getQvColour(QvColours{15}).getARGB(), 0xff5d5d5d);
    EXPECT_EQ(QvLookAndFeel::getQvStyleSheetColour(QvStyleSheetColors{13}).getARGB(), 0xff9d4b40);
    EXPECT_EQ(QvLookAndFeel::getPaletteColour(79).getARGB(), 0xff1b1b1b);
    for (const int number : {-1, 16})
        EXPECT_EQ(QvLookAndFeel::getQvColour(QvColours{number}).getARGB(), 0u);
    for (const int number : {-1, 14})
        EXPECT_EQ(QvLookAndFeel::getQvStyleSheetColour(QvStyleSheetColors{number}).getARGB(), 0u);
    for (const int index : {-1, 80})
        EXPECT_EQ(QvLookAndFeel::getPaletteColour(index), QvLookAndFeel::getPaletteColour(0));
}

TEST_F(LookTest, FontsUseTheHindTypefaceWithSizesInPoints)
{
    EXPECT_NEAR(look.getQvFont(QvFont::title).getHeight(), 32.02, 0.001);
    EXPECT_EQ(look.getQvFont(QvFont::title).getTypefacePtr()->getName(), "Hind");
    for (const int number : {-1, 6})
        EXPECT_EQ(look.getQvFont(QvFont{number}), look.getFontOfPoints(14));
}

TEST_F(LookTest, CharactersThatTheHindTypefaceLacksComeFromSystemFonts)
{
    const auto face = look.getQvFont(QvFont::large).getTypefacePtr();
    const auto getOutline = [&](juce::juce_wchar character)
    {
        juce::Path outline;
        face->getOutlineForGlyph(static_cast<int>(character), outline);
        return outline;
    };
    constexpr juce::juce_wchar missingCharacter = 0xffff;
    EXPECT_FALSE(getOutline(missingCharacter).isEmpty());
    for (const auto* text : {"Скрипки", "Βιολιά", "Vĩ cầm ạ"})
        for (auto character = juce::CharPointer_UTF8(text); !character.isEmpty(); ++character)
            EXPECT_NE(getOutline(*character), getOutline(missingCharacter))
                << text << " " << static_cast<int>(*character);
    // The Cyrillic and the Latin "o" look alike, so they must have the same size, although only the Latin one is in the
    // embedded typeface.
    EXPECT_NEAR(getOutline(U'о').getBounds().getHeight(), getOutline('o').getBounds().getHeight(), 0.05);
}

TEST_F(LookTest, FontsFollowTheHeightOfButtonsAndLabels)
{
    juce::TextButton button;
    for (const auto& [height, size] : {std::pair{20, QvFont::heading},
                                       {19, QvFont::large},
                                       {15, QvFont::large},
                                       {14, QvFont::normal},
                                       {12, QvFont::normal},
                                       {11, QvFont::small}})
        EXPECT_EQ(look.getTextButtonFont(button, height), look.getQvFont(size)) << height;

    juce::Label label;
    label.setSize(50, 12);
    EXPECT_EQ(look.getLabelFont(label).getHeight(), 12);
    label.setSize(50, 40);
    EXPECT_EQ(look.getLabelFont(label), look.getQvFont(QvFont::large));
}

TEST(DefaultLook, StaysUntilTheLastObjectIsDeleted)
{
    const juce::ScopedJuceInitialiser_GUI gui;
    const auto isInstalled = []
    { return dynamic_cast<QvLookAndFeel*>(&juce::LookAndFeel::getDefaultLookAndFeel()) != nullptr; };
    const auto faceOfABoldFont = []
    { return juce::Font("DejaVu Sans", 14, juce::Font::bold).getTypefacePtr()->getName(); };
    ASSERT_NE(faceOfABoldFont(), "Hind");

    auto first = std::make_unique<DefaultLook>(), second = std::make_unique<DefaultLook>();
    first.reset();
    EXPECT_TRUE(isInstalled());
    EXPECT_EQ(faceOfABoldFont(), "Hind");

    second.reset();
    EXPECT_FALSE(isInstalled());
}

TEST_F(LookTest, TheColoursOfASelfStyledWidgetDoNotChangeItsLookAndFeel)
{
    SelfStyled<juce::Label> installed;
    SelfStyled<juce::Label, QvLookAndFeel, OwnLook::notInstalled> notInstalled;
    EXPECT_EQ(&installed.getLookAndFeel(), &installed.getOwnLook());
    EXPECT_NE(&notInstalled.getLookAndFeel(), &notInstalled.getOwnLook());

    installed.setColour(juce::Label::textColourId, juce::Colours::red);
    EXPECT_EQ(installed.findColour(juce::Label::textColourId), juce::Colours::red);
    EXPECT_EQ(installed.getOwnLook().findColour(juce::Label::textColourId).getARGB(), 0xff9b9b9b);
}

TEST_F(LookTest, TextOfAnyLengthAndTheButtonsFitIntoAnAlertWindow)
{
    for (const int sentences : {1, 3, 12})
    {
        SCOPED_TRACE(sentences);
        const std::unique_ptr<juce::AlertWindow> alert(
            look.createAlertWindow("Delete", juce::String::repeatedString("These files will be deleted. ", sentences),
                                   "Yes", "No", "Cancel", juce::MessageBoxIconType::WarningIcon, 3, nullptr));
        ASSERT_EQ(alert->getLocalBounds(), juce::Rectangle(381, 305));

        EXPECT_FALSE(hasBlack(*alert, {372, 1, 8, 303}));
        for (const auto* name : {"Yes", "No", "Cancel"})
        {
            const auto bounds = test::findIn<juce::TextButton>(*alert, name).getBounds();
            ASSERT_TRUE(alert->getLocalBounds().contains(bounds));
            EXPECT_TRUE(hasBlack(*alert, bounds));
        }
    }
}

/// Tests an alert that createAlertWindow() hasn't created. JUCE's file chooser opens such an alert to ask for the name
/// of a new folder.
TEST_F(LookTest, AnAlertThatTheLookAndFeelHasNotCreatedShowsItsButtons)
{
    const DefaultLook defaultLook;
    juce::AlertWindow alert("New Folder", "", juce::MessageBoxIconType::NoIcon);
    alert.addButton("Cancel", 0);
    EXPECT_TRUE(hasBlack(alert, test::findIn<juce::TextButton>(alert).getBounds()));
}

TEST_F(LookTest, ATooltipOpensTowardsTheMiddleAndBreaksLongTextEvenly)
{
    const juce::Rectangle screen(1000, 800);
    EXPECT_EQ(look.getTooltipBounds("Panic", {100, 100}, screen).getPosition(), juce::Point(124, 106));
    EXPECT_EQ(look.getTooltipBounds("Panic", {900, 700}, screen).getBottomRight(), juce::Point(888, 694));

    const auto line = look.getTooltipBounds("Panic", {}, screen);
    const auto twoLines = look.getTooltipBounds(juce::String::repeatedString("word ", 17), {}, screen);
    EXPECT_NEAR(twoLines.getHeight() - 6, 2 * (line.getHeight() - 6), 1);
    EXPECT_LT(twoLines.getWidth(), 300);
}

TEST_F(LookTest, AProgressBarIsAThinTrackThatIsEmptyWhileTheProgressIsUnknown)
{
    double value = 0;
    juce::ProgressBar bar(value);
    bar.setSize(100, 20);
    for (const auto& [progress, colourAt30] :
         {std::pair{0.5, 0xff1f1f1f}, {0.2, 0xff808080}, {-1.0, 0xff808080}, {2.0, 0xff808080}})
    {
        const auto image = paintImage(
            100, 20, [&](auto& graphics) { look.drawProgressBar(graphics, bar, 100, 20, progress, "50 %"); });
        EXPECT_EQ(image.getPixelAt(30, 3).getARGB(), colourAt30) << progress;
        EXPECT_EQ(image.getPixelAt(50, 7).getAlpha(), 0);
    }
}

TEST_F(LookTest, AShadowFadesOutAlikeOnEverySideAndCorner)
{
    const auto image =
        paintImage(100, 100,
                   [](auto& graphics) {
                       QvLookAndFeel::shadowFrame(graphics, juce::Colours::black, {25, 35, 40, 40}, 20, 5, -5);
                   });
    const auto alphaAt = [&](int x, int y) { return int{image.getPixelAt(x, y).getAlpha()}; };
    EXPECT_EQ(alphaAt(50, 50), 255);
    EXPECT_THAT((std::array{alphaAt(20, 50), alphaAt(80, 50), alphaAt(50, 20), alphaAt(50, 80), alphaAt(23, 23),
                            alphaAt(77, 23), alphaAt(23, 77), alphaAt(77, 77)}),
                testing::Each(testing::AllOf(testing::Gt(112), testing::Lt(144))));
    EXPECT_THAT((std::array{alphaAt(9, 50), alphaAt(50, 90), alphaAt(12, 12), alphaAt(88, 88)}), testing::Each(0));
}

} // namespace
} // namespace Sampler
