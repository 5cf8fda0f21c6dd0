#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

#include "QvFrontend/Toolkit/Tree/ContentComponent.h"
#include "QvFrontend/Toolkit/Tree/DragHighlights.h"

namespace Sampler
{
namespace
{

/// The space between the widest row and the right edge of the scrolled content, in pixels.
constexpr int rightMargin = 50;

} // namespace

class QvTreeView::QvTreeViewport : public QvViewport
{
public:
    explicit QvTreeViewport(QvTreeView& tree) : owner(tree) {}

    bool keyPressed(const juce::KeyPress& key) override { return owner.keyPressed(key) || QvViewport::keyPressed(key); }
    void visibleAreaChanged(const juce::Rectangle<int>&) override { owner.content->updateComponents(); }

private:
    QvTreeView& owner;
};

QvTreeView::QvTreeView(const juce::String& name)
    : Component(name),
      content(std::make_unique<ContentComponent>(*this)),
      viewport(std::make_unique<QvTreeViewport>(*this))
{
    viewport->setViewedComponent(content.get(), false);
    addAndMakeVisible(*viewport);
    setWantsKeyboardFocus(true);
    // The content has to accept the keyboard focus. Otherwise JUCE would focus the topmost row component whenever the
    // user clicks beside the row components, or when the focused one is deleted.
    content->setWantsKeyboardFocus(true);
}

QvTreeView::~QvTreeView()
{
    if (rootItem != nullptr)
        rootItem->setOwnerView(nullptr);
}

void QvTreeView::setRootItem(QvTreeViewItem* newRoot)
{
    // After the old root item was deleted, `rootItem` is null, but the tree still shows its rows. So update the tree
    // even if `newRoot` is null too.
    if (newRoot == rootItem && !rootItem.wasObjectDeleted())
        return;
    if (auto* formerTree = newRoot != nullptr ? newRoot->getOwnerView() : nullptr)
        if (formerTree->rootItem == newRoot)
            formerTree->setRootItem(nullptr);
    if (rootItem != nullptr)
        rootItem->setOwnerView(nullptr);
    rootItem = newRoot;
    if (rootItem != nullptr)
        rootItem->setOwnerView(this);
    layOutNow();
    reopenRoot();
}

void QvTreeView::deleteRootItem()
{
    const std::unique_ptr<QvTreeViewItem> formerRoot(rootItem);
    setRootItem(nullptr);
}

void QvTreeView::reopenRoot()
{
    if (rootItem == nullptr || (rootItemVisible && !defaultOpenness))
        return;
    // Close the root item first, so that its itemOpennessChanged() is called even if it was already open. Some root
    // items create their sub-items there.
    rootItem->setOpen(false);
    rootItem->setOpen(true);
}

void QvTreeView::setRootItemVisible(bool shouldBeVisible)
{
    rootItemVisible = shouldBeVisible;
    reopenRoot();
    itemsChanged();
}

void QvTreeView::setDefaultOpenness(bool isOpenByDefault)
{
    if (std::exchange(defaultOpenness, isOpenByDefault) != isOpenByDefault)
        itemsChanged();
}

void QvTreeView::setOpenCloseButtonsVisible(bool shouldBeVisible)
{
    if (std::exchange(openCloseButtonsVisible, shouldBeVisible) != shouldBeVisible)
        itemsChanged();
}

void QvTreeView::setIndentSize(int pixels)
{
    if (std::exchange(indentSize, pixels) != pixels)
        resized();
}

void QvTreeView::clearSelectedItems()
{
    if (rootItem != nullptr)
        rootItem->deselectAllRecursively();
}

int QvTreeView::getNumSelectedItems(int maximumDepth) const
{
    return rootItem != nullptr ? rootItem->countSelectedItemsRecursively(maximumDepth) : 0;
}

QvTreeViewItem* QvTreeView::getSelectedItem(int index) const
{
    return rootItem != nullptr ? rootItem->getSelectedItemWithIndex(index) : nullptr;
}

int QvTreeView::getNumRowsInTree() const
{
    return rootItem != nullptr ? rootItem->getNumRows() - (rootItemVisible ? 0 : 1) : 0;
}

QvTreeViewItem* QvTreeView::getItemOnRow(int row) const
{
    return rootItem != nullptr ? rootItem->getItemOnRow(row + (rootItemVisible ? 0 : 1)) : nullptr;
}

QvTreeViewItem* QvTreeView::getItemAt(int y) const
{
    return content->findItemAt(content->getLocalPoint(this, juce::Point(0, y)).y);
}

QvTreeViewItem* QvTreeView::findItemFromIdentifierString(const juce::String& identifier) const
{
    return rootItem != nullptr ? rootItem->findItemFromIdentifierString(identifier) : nullptr;
}

QvTreeViewItem::WeakItems QvTreeView::getRowsIn(juce::Range<int> span) const
{
    QvTreeViewItem::WeakItems items;
    if (rootItem != nullptr)
        rootItem->collectRowsIn(span, items);
    return items;
}

void QvTreeView::scrollToKeepItemVisible(QvTreeViewItem* item)
{
    if (item == nullptr || item->getOwnerView() != this)
        return;
    recalculateIfNeeded();
    const auto row = item->getDeepestOpenParentItem()->getRowBounds();
    const auto view = viewport->getViewArea();
    if (row.getY() < view.getY())
        viewport->setViewPosition(view.getX(), row.getY(), true);
    else if (row.getBottom() > view.getBottom())
        viewport->setViewPosition(view.getX(), row.getBottom() - view.getHeight(), true);
}

std::unique_ptr<juce::XmlElement> QvTreeView::getOpennessState(bool includeScrollPosition) const
{
    auto state = rootItem != nullptr ? rootItem->getOpennessState(false) : nullptr;
    if (state == nullptr)
        return nullptr;
    if (includeScrollPosition)
        state->setAttribute("scrollPos", viewport->getViewPositionY());
    addAllSelectedCustomItemIds(*rootItem, *state);
    return state;
}

void QvTreeView::restoreOpennessState(const juce::XmlElement& state, bool restoreSelection)
{
    if (rootItem == nullptr)
        return;
    rootItem->restoreOpennessState(state);
    layOutNow();
    if (state.hasAttribute("scrollPos"))
        viewport->setViewPosition(viewport->getViewPositionX(), state.getIntAttribute("scrollPos"), true);

    if (!restoreSelection)
        return;
    clearSelectedItems();
    for (const auto* element : state.getChildIterator())
        if (element->getTagName().equalsIgnoreCase("SELECTED"))
            if (auto* item = findItemFromIdentifierString(element->getStringAttribute("id")))
                item->setSelected(true, false);
}

void QvTreeView::itemsChanged()
{
    needsRecalculating = true;
    repaint();
    content->triggerAsyncUpdate();
}

void QvTreeView::recalculateIfNeeded()
{
    if (needsRecalculating)
        layOutNow();
}

void QvTreeView::layOutNow()
{
    needsRecalculating = false;
    if (rootItem != nullptr)
    {
        // If the root item is hidden, its row lies above the top edge of the content.
        const int top = rootItemVisible ? 0 : -rootItem->getItemHeight();
        rootItem->updatePositions(top);
        content->setSize(std::max(viewport->getMaximumVisibleWidth(), rootItem->totalWidth + rightMargin),
                         top + rootItem->totalHeight);
    }
    else
    {
        content->setSize(0, 0);
    }
    content->updateComponents();
    viewport->repaint();
}

void QvTreeView::resized()
{
    needsRecalculating = true;
    viewport->setBounds(getLocalBounds());
    layOutNow();
}

void QvTreeView::paint(juce::Graphics& g)
{
    g.fillAll(findColour(juce::TreeView::backgroundColourId));
}

void QvTreeView::colourChanged()
{
    setOpaque(findColour(juce::TreeView::backgroundColourId).isOpaque());
    repaint();
}

} // namespace Sampler
