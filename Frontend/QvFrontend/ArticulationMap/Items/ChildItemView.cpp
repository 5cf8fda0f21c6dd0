#include "QvFrontend/ArticulationMap/Items/ChildItemView.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

ChildItemView::ChildItemView(int inactiveTitleX)
    : MapItemView({DragAndDropDataType::libraryArticulations}), titleX(inactiveTitleX)
{
}

void ChildItemView::setActive(bool isActive)
{
    if (getState().visible.set(isActive))
        treeHasChanged();
}

std::unique_ptr<juce::Component> ChildItemView::createItemComponent()
{
    return getState().visible.get() ? createActiveComponent() : nullptr;
}

void ChildItemView::paintItem(juce::Graphics& graphics, int width, int height)
{
    if (getState().visible.get())
        return;
    drawTextLine(graphics, getState().title.get(), QvFont::normal, QvColours::outline,
                 {titleX, 0, width - titleX, height});
}

} // namespace Sampler
