#include "QvFrontend/Toolkit/Values/QvValueEdit.h"

#include "QvFrontend/Toolkit/testing/ChangeCounter.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using enum ValueType;

TEST(ValueText, FormatsValuesOfEachType)
{
    for (const auto& [type, value, text] : {std::tuple(NOTE_NAME, 68, "G#3"),
                                            {NOTE_NAME, 140, ""},
                                            {MILLISECONDS, 1000, "1000 ms"},
                                            {MILLISECONDS, 1099, "1.0 s"},
                                            {MILLISECONDS, 12345, "12.3 s"},
                                            {CC_NAME, 7, "CC007"},
                                            {NUMBER, -5, "-5"},
                                            {NUMBER_PLUS_ONE, 2147483647, "2147483648"}})
        EXPECT_EQ(formatValue(type, value), text);
}

TEST(ValueText, ParsesUserInput)
{
    const std::tuple<ValueType, const char*, std::optional<int>> cases[]{
        {NOTE_NAME, "Db3", 61},         {NOTE_NAME, "60", 24},         {NOTE_NAME, "Cx", std::nullopt},
        {MILLISECONDS, "250ms", 250},   {MILLISECONDS, "1.5 s", 1500}, {MILLISECONDS, "2.3S", 2300},
        {MILLISECONDS, "1,5 s", 1500},  {MILLISECONDS, "1.5 ms", 1},   {MILLISECONDS, "9999999 s", std::nullopt},
        {CC_NAME, "CC064", 64},         {CC_NAME, "-1", -1},           {NUMBER, "4294967301", std::nullopt},
        {NUMBER, "none", std::nullopt}, {NUMBER_PLUS_ONE, "16", 15}};
    for (const auto& [type, text, value] : cases)
        EXPECT_EQ(parseValue(type, text), value) << text;
}

struct ValueEdit : testing::Test
{
    void show(ValueType type, int minimum, int maximum)
    {
        edit.emplace("Title", type, minimum, maximum, ValueEditStyle{.centreDivider = true});
        edit->addListener(&changes);
        edit->setBounds(0, 100, 200, 30);
        page.addAndMakeVisible(*edit);
        screen.show(page, 200, 230);
    }

    std::string getText() { return screen.find<juce::Label>("Values").getText().toStdString(); }

    test::Screen screen;
    test::ChangeCounter changes;
    juce::Component page;
    std::optional<QvValueEdit> edit;
};

TEST_F(ValueEdit, TheStepSizeForMillisecondsDependsOnTheValue)
{
    show(MILLISECONDS, 1, 10000);
    for (const auto& [from, arrow, to] : {std::tuple(1000, "Increase", 1250),
                                          {1000, "Decrease", 750},
                                          {10, "Decrease", 5},
                                          {9999, "Increase", 10000},
                                          {10500, "Decrease", 9500},
                                          {60000, "Decrease", 10000}})
    {
        edit->setValue(from);
        screen.click(arrow);
        EXPECT_EQ(edit->getValue(), to) << from;
    }
    EXPECT_EQ(changes.count, 6);
    EXPECT_EQ(changes.source, static_cast<juce::Component*>(&*edit));
}

TEST_F(ValueEdit, DecreasingAControllerNumberStopsAtNone)
{
    show(CC_NAME, 0, 127);
    screen.click("Decrease");
    screen.click("Decrease");
    EXPECT_EQ(edit->getValue(), -1);
    EXPECT_EQ(getText(), "- - -");
    EXPECT_EQ(changes.count, 1);
}

TEST_F(ValueEdit, DraggingChangesTheValueEveryTenPixels)
{
    show(NUMBER, -9, 9);
    screen.press("Increase");
    screen.moveBy(0, -35);
    EXPECT_EQ(edit->getValue(), 3);
    screen.moveBy(0, 60);
    screen.release();
    EXPECT_EQ(edit->getValue(), -2);
}

TEST_F(ValueEdit, TypingAValueOutsideTheRangeRestoresTheOldText)
{
    show(MILLISECONDS, 1, 10000);
    for (const auto& [typed, value] :
         {std::pair{"1", 1}, {"0", 1}, {"10 s", 10000}, {"10001", 10000}, {"4294967301", 10000}})
    {
        screen.click({*edit, 120, 15});
        screen.enterText(typed);
        EXPECT_EQ(edit->getValue(), value) << typed;
        EXPECT_EQ(getText(), formatValue(MILLISECONDS, value));
    }
}

} // namespace
} // namespace Sampler
