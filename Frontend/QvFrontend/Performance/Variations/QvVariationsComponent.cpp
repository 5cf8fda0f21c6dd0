/*
 * Shows the items in a scrollable column below a title bar. `items` owns them, `stack` is their
 * parent component, and `viewport` scrolls the stack. Each change of the list ends with resized(),
 * which gives the stack a new height, and the stack then arranges its rows.
 */
#include "QvFrontend/Performance/Variations/QvVariationsComponent.h"

namespace Sampler
{

QvVariationsComponentItem::QvVariationsComponentItem(const juce::String& title) : Component(title)
{
    // Otherwise, the mouse wheel would change a variation when the user wants to scroll the
    // column.
    slider.setScrollWheelEnabled(false);
    addAndMakeVisible(slider);
}

void QvVariationsComponentItem::paint(juce::Graphics& g)
{
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::normal));
    g.drawText(getName(), 9, 2, getWidth(), 30, juce::Justification::centredLeft, false);
}

void LayoutComponent::resized()
{
    auto area = getLocalBounds();
    for (auto* child : getChildren())
        child->setBounds(area.removeFromTop(rowHeight));
}

QvVariationsComponent::QvVariationsComponent()
{
    // With `false`, the viewport doesn't delete the stack, which is a member of this class.
    viewport.setViewedComponent(&stack, false);
    viewport.setScrollBarsShown(true, false);
    addAndMakeVisible(controllerEdit);
    addAndMakeVisible(viewport);
}

QvVariationsComponentItem& QvVariationsComponent::addItem(std::unique_ptr<QvVariationsComponentItem> item)
{
    auto& added = *items.add(std::move(item));
    stack.addAndMakeVisible(added);
    resized();
    return added;
}

void QvVariationsComponent::removeItem(const QvVariationsComponentItem* item)
{
    // Deletes the item, and its destructor also removes it from the stack.
    items.removeObject(item);
    resized();
}

void QvVariationsComponent::clearItems()
{
    items.clear();
    resized();
}

void QvVariationsComponent::resized()
{
    controllerEdit.setBounds(0, 0, getWidth(), ControllerNumberEdit::height);
    viewport.setBounds(getLocalBounds().withTrimmedTop(controllerEdit.getBottom() + 12));
    const int stackHeight = LayoutComponent::rowHeight * items.size();
    // Makes room for the scroll bar only if it is needed. Four rows need 360 pixels, so a viewport
    // 300 high gets a bar, but three rows (270) fit.
    const int barWidth = stackHeight > viewport.getHeight() ? viewport.getScrollBarThickness() : 0;
    stack.setSize(getWidth() - barWidth, stackHeight);
}

} // namespace Sampler
