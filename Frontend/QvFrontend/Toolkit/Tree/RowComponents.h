// Manages the components that cover the visible rows of a tree. QvTreeViewItem::createItemComponent() creates them.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

#include <list>

namespace Sampler
{

/// If a row disappears while a mouse button is pressed on its component, the component shrinks to size 0 and is deleted
/// after the button is released. If it were deleted at once, a drag that started on it would end.
class RowComponents : private juce::Timer
{
public:
    explicit RowComponents(juce::Component& content) : parent(content) {}

    /// Creates, moves and deletes components, so that only the rows of these items have components.
    void update(const std::vector<juce::WeakReference<QvTreeViewItem>>& visibleItems);

private:
    struct RowItem
    {
        RowItem(QvTreeViewItem& rowItem, std::unique_ptr<juce::Component> owned);
        ~RowItem();

        const juce::WeakReference<QvTreeViewItem> item;
        /// Deleted by the destructor. Null if the component has deleted itself.
        const juce::WeakReference<juce::Component> component;
        bool isInView = true;
    };

    void show(QvTreeViewItem& item);
    void removeUnused();
    void timerCallback() override { removeUnused(); }

    juce::Component& parent;
    std::list<RowItem> rows;
};

} // namespace Sampler
