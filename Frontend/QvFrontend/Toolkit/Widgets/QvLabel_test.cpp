/*
 * Tests the label by what it paints and how it reacts to input. The fixture combines a Google Test
 * with a Screen, which can put the label into a window. getInk() works on a snapshot, so the
 * margin test needs no window, while the other tests call show() first.
 */
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct LabelTest : testing::Test, test::Screen
{
    /// Returns the smallest rectangle that contains everything that the label paints.
    juce::Rectangle<int> getInk()
    {
        const auto image = label.createComponentSnapshot(label.getLocalBounds());
        // The union with an empty rectangle is the other rectangle, so the first painted pixel
        // starts the area. If nothing is painted, the result stays empty.
        juce::Rectangle<int> ink;
        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x)
                if (!image.getPixelAt(x, y).isTransparent())
                    ink = ink.getUnion({x, y, 1, 1});
        return ink;
    }

    QvLabel label{"Label", "Violins"};
};

TEST_F(LabelTest, ANewLabelIsReadableAndItsMarginsMoveTheText)
{
    label.setSize(200, 30);
    const auto ink = getInk();
    EXPECT_GT(ink.getHeight(), 10);

    label.setTextLeftMargin(4);
    label.setTextTopMargin(2);
    // The text moves down by only half the top margin, 2 / 2 = 1, as text does that is centred in
    // the remaining height.
    EXPECT_EQ(getInk(), ink.translated(4, 1));
    // A margin of 31 is more than the height of 30, so no text may remain.
    label.setTextTopMargin(31);
    EXPECT_TRUE(getInk().isEmpty());
}

TEST_F(LabelTest, TheBackgroundIsRecolouredAndTenPixelsWiderThanTheText)
{
    juce::Path square;
    square.addRectangle(0, 0, 1, 1);
    juce::DrawablePath tag;
    tag.setPath(square);
    label.setBackgroundDrawable(tag, juce::Colours::red);
    // Without text, only the background leaves ink, so getInk() measures it alone.
    label.setText({}, juce::dontSendNotification);
    label.setJustificationType(juce::Justification::centredRight);
    show(label, 200, 30);
    // The size is 0 + 10 by 30 - 2. The position is the top left corner, although the label is
    // justified to the right.
    EXPECT_EQ(getInk(), juce::Rectangle(10, 28));
    EXPECT_GT(getPixel({label, 5, 5}).getRed(), 250);
}

TEST_F(LabelTest, TheEditorFillsTheLabelAndPaintingItCausesNoRepaint)
{
    label.setEditable(true);
    show(label, 200, 30);
    click(label);
    auto& editor = find<juce::TextEditor>();
    EXPECT_EQ(editor.getBounds(), juce::Rectangle(0, -1, 200, 30));
    EXPECT_EQ(editor.getLeftIndent() + editor.getBorder().getLeft(), 0);
    EXPECT_GT(test::findIn<juce::CaretComponent>(editor).getX(), 10);
    {
        // Repaint requests from the editor pass through the label, so the counter also notices a
        // paint method that changes a child.
        const test::RepaintCounter repaints(label);
        label.createComponentSnapshot(label.getLocalBounds());
        EXPECT_EQ(repaints.count, 0);
    }
    // The text ends with the return key, which closes the editor and hands the text to the label.
    enterText("Violas");
    EXPECT_EQ(label.getText(), "Violas");
}

} // namespace
} // namespace Sampler
