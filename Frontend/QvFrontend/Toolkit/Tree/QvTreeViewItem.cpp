#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

QvTreeViewItem::QvTreeViewItem() = default;

QvTreeViewItem::~QvTreeViewItem()
{
    masterReference.clear();
    ownerView = nullptr;
    clearSubItems();
}

QvTreeView* QvTreeViewItem::getOwnerView() const
{
    return ownerView;
}

void QvTreeViewItem::setOwnerView(QvTreeView* tree)
{
    ownerView = tree;
    for (int index = 0; auto* item = getSubItem(index); ++index)
    {
        item->setOwnerView(tree);
        item->ownerViewChanged(tree);
    }
}

QvTreeViewItem* QvTreeViewItem::getTopLevelItem()
{
    return parentItem != nullptr ? parentItem->getTopLevelItem() : this;
}

QvTreeViewItem* QvTreeViewItem::getSubItem(int index) const
{
    return index >= 0 && index < getNumSubItems() ? subItems[index].get() : nullptr;
}

void QvTreeViewItem::addSubItem(std::unique_ptr<QvTreeViewItem> item, int insertPosition)
{
    if (item == nullptr)
        return;
    auto& added = *item;
    added.setOwnerView(ownerView);
    added.y = added.totalWidth = added.totalHeight = 0;
    added.itemWidth = added.getItemWidth();
    added.itemHeight = added.getItemHeight();
    added.parentItem = this;
    subItems.insert(getSubItem(insertPosition) != nullptr ? subItems.begin() + insertPosition : subItems.end(),
                    std::move(item));
    treeHasChanged();
    if (added.isOpen())
        added.itemOpennessChanged(true);
}

std::unique_ptr<QvTreeViewItem> QvTreeViewItem::removeSubItem(int index)
{
    if (getSubItem(index) == nullptr)
        return nullptr;
    auto item = std::move(subItems[index]);
    subItems.erase(subItems.begin() + index);
    item->parentItem = nullptr;
    treeHasChanged();
    return item;
}

void QvTreeViewItem::clearSubItems()
{
    while (!subItems.empty())
        removeSubItem(getNumSubItems() - 1);
}

int QvTreeViewItem::getIndexInParent() const
{
    if (parentItem == nullptr)
        return 0;
    const auto& siblings = parentItem->subItems;
    return static_cast<int>(std::ranges::find(siblings, this, &std::unique_ptr<QvTreeViewItem>::get) -
                            siblings.begin());
}

bool QvTreeViewItem::isLastOfSiblings() const
{
    return parentItem == nullptr || parentItem->subItems.back().get() == this;
}

int QvTreeViewItem::countAncestors() const
{
    return parentItem != nullptr ? parentItem->countAncestors() + 1 : 0;
}

void QvTreeViewItem::treeHasChanged() const
{
    if (auto* tree = getOwnerView())
        tree->itemsChanged();
}

void QvTreeViewItem::setSelected(bool shouldBeSelected, bool deselectOthersFirst, juce::NotificationType notification)
{
    if (shouldBeSelected && !canBeSelected())
        return;
    const juce::WeakReference self(this);
    if (deselectOthersFirst)
        getTopLevelItem()->deselectAllRecursively(this);
    if (self == nullptr || std::exchange(selected, shouldBeSelected) == shouldBeSelected)
        return;

    if (auto* tree = getOwnerView())
        tree->repaint();
    if (notification != juce::dontSendNotification)
        runAndReport([&] { itemSelectionChanged(shouldBeSelected); });
}

void QvTreeViewItem::collectSelected(WeakItems& items)
{
    if (selected)
        items.emplace_back(this);
    for (const auto& item : subItems)
        item->collectSelected(items);
}

void QvTreeViewItem::deselectAllRecursively(QvTreeViewItem* itemToIgnore)
{
    WeakItems items;
    collectSelected(items);
    for (const auto& item : items)
        if (item != nullptr && item != itemToIgnore)
            item->setSelected(false, false);
}

int QvTreeViewItem::countSelectedItemsRecursively(int depth) const
{
    int count = selected ? 1 : 0;
    if (depth != 0)
        for (const auto& item : subItems)
            count += item->countSelectedItemsRecursively(depth - 1);
    return count;
}

QvTreeViewItem* QvTreeViewItem::getSelectedItemWithIndex(int index)
{
    WeakItems items;
    collectSelected(items);
    return index >= 0 && index < std::ssize(items) ? items[index].get() : nullptr;
}

} // namespace Sampler
