#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabelDropdownBox.h"

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct ComboBoxTest : testing::Test, test::Screen
{
    template <typename Box>
    std::unique_ptr<Box> showBox()
    {
        auto box = std::make_unique<Box>();
        box->addItem("Close", 1);
        box->addSeparator();
        box->addItemList({"Tree", "Surround"}, 2);
        box->setSelectedId(2, juce::dontSendNotification);
        box->onChange = [this] { ++changes; };
        page.addAndMakeVisible(*box);
        box->setSize(200, 24);
        show(page, 300, 200);
        return box;
    }

    template <typename Box>
    void deleteWhileOpen()
    {
        auto box = showBox<Box>();
        click(*box);
        ASSERT_TRUE(waitUntil([&] { return isMenuOpen(); }));
        box.reset();
        EXPECT_TRUE(waitUntil([&] { return !isMenuOpen(); }));
        EXPECT_EQ(changes, 0);
    }

    juce::Component page;
    int changes = 0;
};

TEST_F(ComboBoxTest, TheListShowsTheSelectionAndOpensAgainAfterItWasCancelled)
{
    const auto box = showBox<QvComboBox>();
    box->setItemEnabled(1, false);
    click(*box);
    EXPECT_EQ(getMenuItems(), (std::vector<test::MenuItem>{{"Close", false}, {"Tree", true, true}, {"Surround"}}));
    pressKey(juce::KeyPress::escapeKey);
    ASSERT_TRUE(waitUntil([&] { return !box->isPopupActive(); }));
    EXPECT_EQ(changes, 0);

    click(*box);
    chooseMenuItem("Surround");
    EXPECT_EQ(box->getSelectedId(), 3);
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(box->isPopupActive());
}

TEST_F(ComboBoxTest, AnEmptyListOpensWithNothingToChoose)
{
    const auto box = showBox<QvComboBox>();
    box->clear(juce::dontSendNotification);
    click(*box);
    ASSERT_TRUE(waitUntil([&] { return isMenuOpen(); }));
    pressKey(juce::KeyPress::downKey);
    pressKey(juce::KeyPress::returnKey);
    EXPECT_TRUE(isMenuOpen());
    EXPECT_EQ(changes, 0);
}

TEST_F(ComboBoxTest, ADeletedBoxClosesItsList)
{
    deleteWhileOpen<QvComboBox>();
    deleteWhileOpen<QvLabelDropdownBox>();
}

TEST_F(ComboBoxTest, AComboBoxKeepsItsTextWhenItsLookAndFeelIsSet)
{
    const auto box = showBox<QvComboBox>();
    box->setLookAndFeel(&box->getOwnLook());
    settle();
    EXPECT_EQ(box->getText(), "Tree");
    EXPECT_EQ(getPixel({*box, 100, 12}).getARGB(), 0xff1c1c1c);
    EXPECT_NEAR(getPixel({*box, 175, 12}).getRed(), 0x21, 2);
    EXPECT_NEAR(getPixel({*box, 187, 10}).getRed(), 0xee, 2);
}

TEST_F(ComboBoxTest, OnMouseDownMayAddItemsToALabelDropdownOrDeleteIt)
{
    auto box = showBox<QvLabelDropdownBox>();
    box->onMouseDown = [&] { box->addItem("Ambient", 4); };
    click(*box);
    chooseMenuItem("Ambient");
    EXPECT_TRUE(waitUntil([&] { return changes == 1; }));

    box->onMouseDown = [&] { box.reset(); };
    click({page, 10, 10});
    EXPECT_EQ(box, nullptr);
    EXPECT_FALSE(isMenuOpen());
}

TEST_F(ComboBoxTest, ALabelDropdownReducesItsFontSizeToFitButNotBelowSixPixels)
{
    const auto heightFor = [](const char* text, int width)
    { return QvLabelDropdownBox::getFittingFont(text, width, 20).getHeight(); };
    EXPECT_EQ(heightFor("", 1), 20);
    EXPECT_EQ(heightFor("Omni", 100), 20);
    EXPECT_EQ(heightFor("Omni", 1), 6);

    const auto font = QvLabelDropdownBox::getFittingFont("Surround", 30, 20);
    EXPECT_LE(font.getStringWidthFloat("Surround"), 27);
    EXPECT_GT(font.withHeight(font.getHeight() + 1).getStringWidthFloat("Surround"), 27);
}

} // namespace
} // namespace Sampler
