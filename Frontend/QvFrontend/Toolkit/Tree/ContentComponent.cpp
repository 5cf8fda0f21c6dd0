#include "QvFrontend/Toolkit/Tree/ContentComponent.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Images/ScreenScale.h"

namespace Sampler
{
namespace
{

constexpr int dragThreshold = 5;
constexpr float dragImageAlpha = 0.6f;

juce::MouseEvent relativeToRow(const juce::MouseEvent& event, const QvTreeViewItem& item)
{
    return event.withNewPosition(event.position - item.getRowBounds().getPosition().toFloat());
}

} // namespace

QvTreeViewItem* QvTreeView::ContentComponent::findItemAt(int y) const
{
    owner.recalculateIfNeeded();
    const auto items = owner.getRowsIn({y, y + 1});
    return items.empty() ? nullptr : items.front().get();
}

void QvTreeView::ContentComponent::updateComponents()
{
    if (!owner.needsRecalculating)
        rowComponents.update(owner.getRowsIn(owner.viewport->getViewArea().getVerticalRange()));
}

void QvTreeView::ContentComponent::paint(juce::Graphics& g)
{
    owner.recalculateIfNeeded();
    for (const auto& item : owner.getRowsIn(g.getClipBounds().getVerticalRange()))
    {
        const juce::Graphics::ScopedSaveState saved(g);
        g.setOrigin(0, item->y);
        if (g.reduceClipRegion(0, 0, getWidth(), item->itemHeight))
            runAndReport([&] { item->paintRow(g, getWidth(), item == buttonUnderMouse.get()); });
    }
}

juce::String QvTreeView::ContentComponent::getTooltip()
{
    auto* item = findItemAt(getMouseXYRelative().y);
    return item != nullptr ? item->getTooltip() : owner.getTooltip();
}

bool QvTreeView::ContentComponent::isInButtonColumn(const QvTreeViewItem& item, int x) const
{
    return owner.openCloseButtonsVisible && x < item.getIndentX() && x >= item.getIndentX() - owner.getIndentSize();
}

void QvTreeView::ContentComponent::updateButtonUnderMouse(const juce::MouseEvent& event)
{
    auto* item = findItemAt(event.y);
    const bool isOnButton = item != nullptr && isInButtonColumn(*item, event.x) && item->mightContainSubItems();
    setButtonUnderMouse(isOnButton ? item : nullptr);
}

void QvTreeView::ContentComponent::setButtonUnderMouse(QvTreeViewItem* item)
{
    auto* former = std::exchange(buttonUnderMouse, item).get();
    if (former == item)
        return;
    for (const auto* changed : {former, item})
        if (changed != nullptr)
            repaint(0, changed->y, changed->getIndentX(), changed->itemHeight);
}

void QvTreeView::ContentComponent::mouseDown(const juce::MouseEvent& event)
{
    updateButtonUnderMouse(event);
    isDragging = needSelectionOnMouseUp = false;
    doubleClick.press(event);
    auto* item = findItemAt(event.y);
    if (!doubleClick.isComplete())
        firstPressed = item;
    if (item == nullptr || !isEnabled())
        return;

    if (isInButtonColumn(*item, event.x))
        runAndReport([&] { item->setOpen(!item->isOpen()); });
    else if (event.x >= item->getIndentX() || !owner.openCloseButtonsVisible)
        pressRow(*item, event);
}

void QvTreeView::ContentComponent::pressRow(QvTreeViewItem& item, const juce::MouseEvent& event)
{
    const juce::WeakReference weakItem(&item);
    const auto rowEvent = relativeToRow(event, item);
    if (!owner.multiSelectEnabled)
        item.setSelected(true, true);
    else if (item.isSelected())
        needSelectionOnMouseUp = !event.mods.isPopupMenu();
    else
        selectBasedOnModifiers(item, event.mods);

    if (weakItem != nullptr && rowEvent.x >= 0)
        runAndReport([&] { item.itemClicked(rowEvent); });
}

void QvTreeView::ContentComponent::selectBasedOnModifiers(QvTreeViewItem& item, juce::ModifierKeys modifiers)
{
    if (modifiers.isShiftDown() && owner.getNumSelectedItems() > 0)
        extendSelectionTo(item);
    else if (modifiers.isCommandDown())
        item.setSelected(!item.isSelected(), false);
    else
        item.setSelected(true, true);
}

void QvTreeView::ContentComponent::extendSelectionTo(const QvTreeViewItem& item)
{
    const int first = owner.getSelectedItem(0)->getRowNumberInTree();
    const int last = owner.getSelectedItem(owner.getNumSelectedItems() - 1)->getRowNumberInTree();
    const int clicked = item.getRowNumberInTree();
    const auto rows = juce::Range<int>::between(clicked, clicked < last ? first : last);

    QvTreeViewItem::WeakItems items{owner.getItemOnRow(rows.getStart())};
    while (std::ssize(items) <= rows.getLength())
        items.emplace_back(items.back()->getNextVisibleItem(true));
    for (const auto& added : items)
        if (added != nullptr)
            added->setSelected(true, false);
}

void QvTreeView::ContentComponent::mouseUp(const juce::MouseEvent& event)
{
    updateButtonUnderMouse(event);
    if (!needSelectionOnMouseUp || !event.mouseWasClicked() || !isEnabled())
        return;
    if (auto* item = findItemAt(event.y))
        selectBasedOnModifiers(*item, event.mods);
}

void QvTreeView::ContentComponent::mouseDoubleClick(const juce::MouseEvent& event)
{
    if (!doubleClick.isComplete() || !isEnabled())
        return;
    auto* item = findItemAt(event.y);
    if (item != nullptr && item == firstPressed && (event.x >= item->getIndentX() || !owner.openCloseButtonsVisible))
        runAndReport([&] { item->itemDoubleClicked(relativeToRow(event, *item)); });
}

void QvTreeView::ContentComponent::mouseDrag(const juce::MouseEvent& event)
{
    if (isDragging || !isEnabled() || event.getDistanceFromDragStart() < dragThreshold || event.mods.isPopupMenu())
        return;
    isDragging = true;
    auto* item = findItemAt(event.getMouseDownY());
    if (item != nullptr && event.getMouseDownX() >= item->getIndentX())
        runAndReport([&] { startDragging(*item, event); });
}

void QvTreeView::ContentComponent::startDragging(QvTreeViewItem& item, const juce::MouseEvent& event)
{
    const auto row = item.getRowBounds();
    const auto description = item.getDragSourceDescription();
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor(this);
    if (container == nullptr || description.isVoid() || (description.isString() && description.toString().isEmpty()))
        return;
    const auto offset = row.getPosition() - event.getPosition();
    container->startDragging(description, &owner, juce::ScaledImage(createDragImage(row), getScreenScale()), true,
                             &offset, &event.source);
}

juce::Image QvTreeView::ContentComponent::createDragImage(juce::Rectangle<int> row)
{
    // Crop the image to the requested size. If the row were scaled to this size, its text would be hard to read.
    if (const auto size = owner.dragSnapshotSize; size.x >= 0 && size.y >= 0)
        row.setSize(size.x, size.y);
    auto image = createComponentSnapshot(row, true, getScreenScale());
    if (image.isNull())
        return image;
    image.multiplyAllAlphas(dragImageAlpha);
    return image;
}

} // namespace Sampler
