#include "QvFrontend/MainWindow/MainLayout.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
namespace
{

constexpr int headerHeight = 76;
constexpr int buttonsTop = 84, buttonHeight = 20;
constexpr int pageTop = 109;

decltype(MainLayout::pageButtons) layOutPageButtons(int width)
{
    juce::FlexBox row;
    row.justifyContent = juce::FlexBox::JustifyContent::center;
    for (const int buttonOrGap : {80, 18, 104, 18, 80, 30, 80, 30, 80, 30, 100})
        row.items.add(juce::FlexItem().withWidth(static_cast<float>(buttonOrGap)));
    row.performLayout(juce::Rectangle(0, buttonsTop, width, buttonHeight));

    decltype(MainLayout::pageButtons) buttons;
    for (int index = 0; auto& button : buttons)
        button = row.items[2 * index++].currentBounds.toNearestIntEdges();
    return buttons;
}

} // namespace

MainLayout layOutMainView(int width, int height, bool showArticulationMap)
{
    MainLayout layout;
    layout.header = {width, headerHeight};
    layout.separator = {0, headerHeight - 1, width, 1};
    layout.pageButtons = layOutPageButtons(width);
    layout.downloadsButton = juce::Rectangle(28, 24).withCentre({width - 29, buttonsTop + buttonHeight / 2});
    layout.page = juce::Rectangle(width, height).withTrimmedTop(pageTop);
    layout.articulationMap =
        layout.page.removeFromRight(showArticulationMap ? juce::roundToInt(0.152 * width) + 115 : 0);
    return layout;
}

} // namespace Sampler
