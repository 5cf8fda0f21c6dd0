#include "QvFrontend/Library/LibraryLayout.h"

#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/InstrumentRowLayout.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using Area = juce::Rectangle<int>;
using testing::ElementsAre;

TEST(LibraryLayout, AnOpenListMovesTheTilesBelowItDown)
{
    const auto closed = layOutSeries(742, 3, std::nullopt, 361);
    EXPECT_THAT(closed.tiles, ElementsAre(Area(0, 72, 346, 184), Area(361, 72, 346, 184), Area(0, 298, 346, 184)));
    EXPECT_EQ(closed.height, 524);

    const auto open = layOutSeries(742, 3, 0, 361);
    EXPECT_EQ(open.list, Area(0, 276, 704, 361));
    EXPECT_EQ(open.tiles[2].getY(), 659);
    EXPECT_EQ(open.height, 885);
    EXPECT_EQ(layOutSeries(742, 3, 2, 361).list.getY(), 502);

    EXPECT_EQ(layOutSeries(717, 1, 0, 361).list.getWidth(), 697);
    EXPECT_EQ(layOutSeries(717, 1, std::nullopt, 361).height, 298);
}

TEST(LibraryLayout, TheButtonsAndTheTitleOfATileAdaptToItsWidth)
{
    const auto small = layOutTile(341, 184);
    EXPECT_THAT(
        (std::array{small.card, small.title, small.optionsButton, small.browseButton}),
        ElementsAre(Area(0, 0, 341, 184), Area(120, 35, 211, 20), Area(132, 148, 64, 20), Area(202, 148, 123, 20)));
    EXPECT_EQ(layOutTile(682, 184).optionsButton.getX(), 159);
    EXPECT_EQ(layOutTile(682, 184).browseButton, Area(268, 148, 154, 20));
    EXPECT_EQ(layOutTile(682, 184).title.getRight(), layOutTile(682, 184).card.getRight() - 10);
}

TEST(LibraryLayout, MicPositionsThatDoNotFitIntoTheRowAreShownOnlyOnThePanel)
{
    const std::vector<float> widths(5, 80);
    for (const auto& [rowWidth, iconX] : {std::pair{495, 255}, {700, 350}})
        EXPECT_EQ(layOutChips(rowWidth, widths).iconX, iconX);

    const auto layout = layOutChips(700, widths);
    EXPECT_THAT(layout.onRow,
                ElementsAre(juce::Rectangle<float>(364, 9.5f, 95, 12), juce::Rectangle<float>(464, 9.5f, 95, 12)));
    ASSERT_EQ(layout.onPanel.size(), 5u);
    EXPECT_EQ(layout.onPanel[0], juce::Rectangle<float>(119, 36, 95, 12));
    EXPECT_EQ(layout.panelLineCount, 1);

    EXPECT_EQ(layOutChips(500, widths).panelLineCount, 2);
    EXPECT_EQ(layOutChips(500, std::vector<float>{600, 30, 600}).panelLineCount, 4);
}

TEST(LibraryLayout, EveryArticulationHasACellInsideTheRow)
{
    for (const int width : {499, 713, 714, 1240})
        for (int count = 0; count <= 30; ++count)
        {
            juce::RectangleList<int> taken;
            for (const auto& cell : layOutArticulationCells(width, count))
            {
                EXPECT_TRUE(Area(width, getArticulationCellsHeight(count)).contains(cell)) << width << " " << count;
                EXPECT_FALSE(taken.intersectsRectangle(cell)) << width << " " << count;
                taken.add(cell);
            }
        }
}

} // namespace
} // namespace Sampler
