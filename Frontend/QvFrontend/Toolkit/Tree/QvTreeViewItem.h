// An item of a QvTreeView: one row, and the sub-items below it.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvTreeView;

/// An item owns its sub-items. It may be deleted during its own callbacks for clicks, selection changes and drops.
/// Message thread only.
class QvTreeViewItem
{
public:
    enum class Openness
    {
        /// The item is open or closed, depending on QvTreeView::setDefaultOpenness().
        opennessDefault,
        opennessClosed,
        opennessOpen
    };
    using enum Openness;
    using DragDetails = juce::DragAndDropTarget::SourceDetails;
    class OpennessRestorer;

    QvTreeViewItem();
    virtual ~QvTreeViewItem();

    // Override these functions to describe the row.

    virtual bool mightContainSubItems() = 0;
    /// The name must be unique among the siblings. If it is empty, getOpennessState() leaves out the item and
    /// everything below it.
    virtual juce::String getUniqueName() const { return {}; }
    /// If the width is negative, the row extends to the right edge of the view.
    virtual int getItemWidth() const { return -1; }
    /// If the height changes later, call treeHasChanged().
    virtual int getItemHeight() const { return 20; }
    virtual bool canBeSelected() const { return true; }
    virtual juce::String getTooltip() { return {}; }

    /// Called when the row becomes visible. Returns a component that covers the row, or null.
    ///
    /// The component can exist longer than its item, for example while a mouse button is pressed on it. So it must
    /// refer to the item with a juce::WeakReference.
    virtual std::unique_ptr<juce::Component> createItemComponent() { return nullptr; }
    virtual void paintItem(juce::Graphics&, int /*width*/, int /*height*/) {}
    virtual void paintOpenCloseButton(juce::Graphics& g, const juce::Rectangle<float>& area, juce::Colour background,
                                      bool isMouseOver);
    virtual void paintHorizontalConnectingLine(juce::Graphics& g, const juce::Line<float>& line);
    virtual void paintVerticalConnectingLine(juce::Graphics& g, const juce::Line<float>& line);

    // Callbacks. The positions of mouse events are relative to the row.

    virtual void itemOpennessChanged(bool /*isNowOpen*/) {}
    virtual void itemSelectionChanged(bool /*isNowSelected*/) {}
    virtual void itemClicked(const juce::MouseEvent&) {}
    /// Opens the item if it is closed, and closes it if it is open.
    virtual void itemDoubleClicked(const juce::MouseEvent&);
    /// Called when an ancestor of this item becomes the root item of a tree, stops being the root item, or is added to
    /// another item. Also called when the tree is destroyed. Not called for the ancestor itself.
    ///
    /// The argument is the new tree, or null if there is none.
    virtual void ownerViewChanged(QvTreeView*) {}

    /// Describes the item for the drop target. If the result is void or an empty string, the item can't be dragged.
    virtual juce::var getDragSourceDescription() { return {}; }
    virtual bool isInterestedInDragSource(const DragDetails&) { return false; }
    virtual void itemDropped(const DragDetails&, int /*insertIndex*/) {}
    /// If the user drops an object between the sub-items of this item, the object normally becomes a new sub-item.
    /// Returns true if the object replaces this item instead.
    virtual bool isReplacedBy(const DragDetails&) const { return false; }
    virtual bool isInterestedInFileDrag(const juce::StringArray& /*files*/) { return false; }
    virtual void filesDropped(const juce::StringArray& /*files*/, int /*insertIndex*/) {}

    QvTreeView* getOwnerView() const;
    QvTreeViewItem* getParentItem() const { return parentItem; }
    QvTreeViewItem* getTopLevelItem();
    int getNumSubItems() const { return static_cast<int>(subItems.size()); }
    /// Returns null if the index is out of range.
    QvTreeViewItem* getSubItem(int index) const;
    /// Appends the item if the position is out of range.
    void addSubItem(std::unique_ptr<QvTreeViewItem> item, int insertPosition = -1);
    /// Returns the removed item, so that the caller can insert it elsewhere. If the caller ignores the result, the item
    /// is deleted.
    std::unique_ptr<QvTreeViewItem> removeSubItem(int index);
    void clearSubItems();
    /// Returns 0 if the item has no parent.
    int getIndexInParent() const;
    bool isLastOfSiblings() const;

    bool isOpen() const;
    void setOpen(bool shouldBeOpen);
    Openness getOpenness() const { return openness; }
    void setOpenness(Openness newOpenness);
    void restoreToDefaultOpenness() { setOpenness(opennessDefault); }
    bool isFullyOpen() const;
    bool areAllParentsOpen() const;
    /// Returns the outermost closed ancestor, whose row the user sees instead of this item. If no ancestor is closed,
    /// returns this item.
    QvTreeViewItem* getDeepestOpenParentItem();

    /// Returns an XML element `OPEN` or `CLOSED`, or null if the item has no unique name. If `canReturnNull` is true,
    /// the function also returns null if the state is the tree's default.
    std::unique_ptr<juce::XmlElement> getOpennessState(bool canReturnNull = true) const;
    void restoreOpennessState(const juce::XmlElement& state);
    /// Returns a path of the unique names from the root item to this item, such as "/root/group/item".
    juce::String getItemIdentifierString() const;
    /// Returns the item with this path (see getItemIdentifierString()), or null. Searches this item and everything
    /// below it. Opens all items that contain the found item, so that its row is visible.
    QvTreeViewItem* findItemFromIdentifierString(const juce::String& identifier);

    bool isSelected() const { return selected; }
    void setSelected(bool shouldBeSelected, bool deselectOthersFirst,
                     juce::NotificationType notification = juce::sendNotification);
    void deselectAllRecursively(QvTreeViewItem* itemToIgnore = nullptr);
    /// Returns how many items are selected. Counts this item and the items at most `depth` levels below it, or all
    /// levels if `depth` is negative.
    int countSelectedItemsRecursively(int depth) const;
    /// Returns the selected item with this index, or null. The selected items are counted from top to bottom.
    QvTreeViewItem* getSelectedItemWithIndex(int index);

    // These functions count and find rows. Positions in pixels are those of the last layout.

    int getNumRows() const;
    /// Row 0 is the row of this item.
    QvTreeViewItem* getItemOnRow(int row);
    /// If this item is hidden because an ancestor is closed, returns the row of the closed ancestor.
    int getRowNumberInTree() const;
    QvTreeViewItem* getNextVisibleItem(bool descend) const;
    int getIndentX() const;
    /// Returns the area of this item's row and of all visible rows of its sub-items.
    juce::Rectangle<int> getItemPosition(bool relativeToView) const;
    /// Returns the area of this row alone, in the coordinates of the tree's scrolled content.
    juce::Rectangle<int> getRowBounds() const { return getItemPosition(false).withHeight(itemHeight); }
    void repaintItem() const;
    /// Makes the tree update its layout soon.
    void treeHasChanged() const;

    void setLinesDrawnForSubItems(bool shouldDraw) { drawLinesInside = shouldDraw; }
    bool areLinesDrawn() const { return drawLinesInside; }
    void setDrawsInLeftMargin(bool shouldDraw) { drawsInLeftMargin = shouldDraw; }
    void setDrawsInRightMargin(bool shouldDraw) { drawsInRightMargin = shouldDraw; }

private:
    friend class QvTreeView;
    using WeakItems = std::vector<juce::WeakReference<QvTreeViewItem>>;

    void setOwnerView(QvTreeView* tree);
    void collectSelected(WeakItems& items);
    bool isTreeOpenByDefault() const;
    int countAncestors() const;

    void updatePositions(int top);
    /// Adds this item and its visible sub-items to `items`, from top to bottom, if their rows overlap this vertical
    /// range of the scrolled content.
    void collectRowsIn(juce::Range<int> span, WeakItems& items);

    /// The origin of `g` must be at the left edge of the scrolled content, and at the top edge of the row.
    void paintRow(juce::Graphics& g, int contentWidth, bool isMouseOverButton);
    void paintRowContent(juce::Graphics& g, int contentWidth);
    void paintConnectingLines(juce::Graphics& g, int depth);

    juce::Component::SafePointer<QvTreeView> ownerView;
    QvTreeViewItem* parentItem = nullptr;
    std::vector<std::unique_ptr<QvTreeViewItem>> subItems;

    int y = 0;
    int itemWidth = 0, itemHeight = 0;
    /// The size of the area that contains this item's row and all visible rows of its sub-items. The width includes the
    /// indent.
    int totalWidth = 0, totalHeight = 0;

    Openness openness = opennessDefault;
    bool selected = false;
    bool drawLinesInside = false;
    bool drawsInLeftMargin = false, drawsInRightMargin = false;

    JUCE_DECLARE_WEAK_REFERENCEABLE(QvTreeViewItem)
    JUCE_DECLARE_NON_COPYABLE(QvTreeViewItem)
};

/// Create this object before you rebuild the sub-items of an item. It remembers which sub-items are open. After you
/// have rebuilt them, the destructor opens and closes the new sub-items accordingly. It recognises them by their unique
/// names.
class QvTreeViewItem::OpennessRestorer
{
public:
    explicit OpennessRestorer(QvTreeViewItem& rebuilt) : item(rebuilt), state(rebuilt.getOpennessState()) {}
    ~OpennessRestorer();

private:
    QvTreeViewItem& item;
    const std::unique_ptr<juce::XmlElement> state;
};

/// Adds an XML element `SELECTED` to `parent` for each selected item. Searches `item` and everything below it.
void addAllSelectedCustomItemIds(const QvTreeViewItem& item, juce::XmlElement& parent);

} // namespace Sampler
