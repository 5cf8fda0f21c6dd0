// Handles the keys that move the selection, and that open and close items.

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

bool QvTreeView::keyPressed(const juce::KeyPress& key)
{
    using Key = juce::KeyPress;
    if (rootItem == nullptr)
        return false;
    if (key == Key::returnKey)
        return toggleOpenSelectedItem();

    if (key == Key::upKey || key == Key::downKey)
        moveSelectedRow(key == Key::upKey ? -1 : 1);
    else if (key == Key::homeKey || key == Key::endKey)
        moveSelectedRow(key == Key::homeKey ? -getNumRowsInTree() : getNumRowsInTree());
    else if (key == Key::pageUpKey || key == Key::pageDownKey)
        moveByPages(key == Key::pageUpKey ? -1 : 1);
    else if (key == Key::leftKey)
        moveOutOfSelectedItem();
    else if (key == Key::rightKey)
        moveIntoSelectedItem();
    else
        return false;
    return true;
}

void QvTreeView::selectAndShow(QvTreeViewItem& item)
{
    const juce::WeakReference weakItem(&item);
    item.setSelected(true, true);
    if (weakItem != nullptr)
        scrollToKeepItemVisible(weakItem);
}

void QvTreeView::moveSelectedRow(int delta)
{
    const int rows = getNumRowsInTree();
    if (rows == 0)
        return;
    const auto* selected = getSelectedItem(0);
    const int wanted = (selected != nullptr ? selected->getRowNumberInTree() : 0) + std::clamp(delta, -rows, rows);
    for (int row = std::clamp(wanted, 0, rows - 1); row >= 0 && row < rows; row += delta < 0 ? -1 : 1)
        if (auto* item = getItemOnRow(row); item->canBeSelected())
            return selectAndShow(*item);
}

void QvTreeView::moveByPages(int pages)
{
    recalculateIfNeeded();
    const auto* item = getSelectedItem(0);
    if (item == nullptr)
        return;
    const int targetY = item->y + pages * (getHeight() - item->totalHeight);
    int formerRow;
    do
    {
        formerRow = item->getRowNumberInTree();
        moveSelectedRow(pages);
        item = getSelectedItem(0);
    } while (item != nullptr && item->getRowNumberInTree() != formerRow &&
             (pages < 0 ? item->y > targetY : item->y < targetY));
}

bool QvTreeView::toggleOpenSelectedItem()
{
    auto* item = getSelectedItem(0);
    if (item == nullptr || !item->mightContainSubItems())
        return false;
    item->setOpen(!item->isOpen());
    return true;
}

void QvTreeView::moveOutOfSelectedItem()
{
    auto* item = getSelectedItem(0);
    if (item == nullptr)
        return;
    if (item->isOpen())
        item->setOpen(false);
    else if (auto* parent = item->getParentItem(); parent != nullptr && (rootItemVisible || parent != rootItem))
        selectAndShow(*parent);
}

void QvTreeView::moveIntoSelectedItem()
{
    auto* item = getSelectedItem(0);
    if (item == nullptr)
        return;
    if (item->isOpen() || !item->mightContainSubItems())
        moveSelectedRow(1);
    else
        item->setOpen(true);
}

} // namespace Sampler
