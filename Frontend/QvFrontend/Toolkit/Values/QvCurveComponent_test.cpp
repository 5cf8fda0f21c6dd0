#include "QvFrontend/Toolkit/Values/QvCurveComponent.h"

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;

struct CurveEditor : testing::Test, QvCurveComponent::Listener
{
    CurveEditor()
    {
        editor.addListener(this);
        editor.initialise(std::vector(200, 0));
        screen.show(editor);
    }

    void curveChanged(std::span<const std::uint8_t> values) override { accepted.assign(values.begin(), values.end()); }
    void cancelButtonClicked() override { isCancelled = true; }

    std::vector<int> getRaisedColumns() const
    {
        std::vector<int> columns;
        for (int column = 0; column < 128; ++column)
            if (editor.getCurve()[column] != 0)
                columns.push_back(column);
        return columns;
    }

    test::Screen screen;
    QvCurveComponent editor;
    QvCurve& curve = test::findIn<QvCurve>(editor);
    std::vector<int> accepted;
    bool isCancelled = false;
};

TEST_F(CurveEditor, OkPassesTheSelectedShapeToTheListener)
{
    const std::pair<const char*, std::vector<int>> shapes[]{
        {"Lin. Up", {0, 0, 1, 2, 31, 63, 95, 125, 126}},  {"Lin. Down", {127, 126, 125, 124, 95, 63, 31, 1, 0}},
        {"Log. Up", {0, 1, 3, 5, 47, 82, 108, 125, 126}}, {"Log. Down", {127, 126, 125, 125, 108, 82, 47, 3, 1}},
        {"Exp. Up", {0, 0, 0, 0, 15, 44, 82, 124, 125}},  {"Exp. Down", {127, 125, 124, 122, 82, 44, 15, 0, 0}}};
    for (const auto& [title, expected] : shapes)
    {
        screen.click(title);
        screen.click("OK");
        std::vector<int> entries;
        for (const int index : {0, 1, 2, 3, 32, 64, 96, 126, 127})
            entries.push_back(accepted.at(index));
        EXPECT_EQ(entries, expected) << title;
        for (const auto& other : shapes)
            EXPECT_EQ(screen.find<juce::Button>(other.first).getToggleState(), other.first == title);
    }
    EXPECT_FALSE(isCancelled);
    screen.click("Cancel");
    EXPECT_TRUE(isCancelled);
}

TEST_F(CurveEditor, TheLeftButtonSetsTheColumnUnderThePointer)
{
    screen.press({curve, 30, 72});
    EXPECT_EQ(editor.getCurve()[10], 63);
    screen.moveBy(0, -100);
    EXPECT_EQ(editor.getCurve()[10], 127);
    screen.release();
    EXPECT_THAT(getRaisedColumns(), ElementsAre(10));
}

TEST_F(CurveEditor, AFastDragSetsEveryColumnThatItPasses)
{
    const test::Spot low{curve, 30, 72}, high{curve, 60, 36};
    for (const auto& [from, to] : {std::pair{low, high}, {high, low}})
    {
        editor.initialise(std::vector(128, 0));
        screen.press(from);
        screen.moveTo(to);
        screen.release();
        EXPECT_THAT(getRaisedColumns(), ElementsAre(10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20));
        EXPECT_EQ(editor.getCurve()[10], 63);
        EXPECT_EQ(editor.getCurve()[15], 77);
        EXPECT_EQ(editor.getCurve()[20], 95);
    }

    // The last columns are set too if the pointer leaves the curve on the right.
    editor.initialise(std::vector(128, 0));
    screen.press({curve, 360, 72});
    screen.moveBy(50, 0);
    screen.moveBy(0, 50);
    screen.release();
    EXPECT_THAT(getRaisedColumns(), ElementsAre(124, 125, 126, 127));
    EXPECT_EQ(editor.getCurve()[127], 63);
}

TEST_F(CurveEditor, TheRightMouseButtonDrawsALineEvenWithoutARepaint)
{
    screen.click({curve, 200, 20}, test::rightButton);
    EXPECT_THAT(getRaisedColumns(), ElementsAre());

    // A transparent component isn't painted. So this checks that drawing a line works without a repaint.
    curve.setAlpha(0.0f);
    screen.drag({curve, 60, 36}, {curve, 30, 72}, test::rightButton);
    EXPECT_THAT(getRaisedColumns(), ElementsAre(10, 11, 12, 13, 14, 15, 16, 17, 18, 19));
    EXPECT_EQ(editor.getCurve()[15], 77);

    screen.drag({curve, 100, 72}, {curve, 130, 36}, test::rightButton | test::ctrl);
    EXPECT_EQ(editor.getCurve()[10], 0);
    EXPECT_EQ(editor.getCurve()[127], 127);
}

} // namespace
} // namespace Sampler
