// The components of a tree's visible rows.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

#include <list>

namespace Sampler
{

/// A component that loses its row while a button is pressed on it shrinks to nothing, and is deleted after the
/// release: a drag that it has started would end with it.
class RowComponents : private juce::Timer
{
public:
    explicit RowComponents(juce::Component& content) : parent(content) {}

    /// Makes, places and deletes components until these items have one each, if they want one.
    void update(const std::vector<juce::WeakReference<QvTreeViewItem>>& visibleItems);

private:
    struct RowItem
    {
        RowItem(QvTreeViewItem& rowItem, std::unique_ptr<juce::Component> owned);
        ~RowItem();

        const juce::WeakReference<QvTreeViewItem> item;
        /// Owned, unless it has deleted itself.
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
