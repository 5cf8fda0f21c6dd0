// One row of a QvTreeView, and the rows below it.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvTreeView;

/// It owns its sub-items. What it is told of clicks, selection and drops may delete it. Message thread only.
class QvTreeViewItem
{
public:
    enum class Openness
    {
        /// As the tree's default openness.
        opennessDefault,
        opennessClosed,
        opennessOpen
    };
    using enum Openness;
    using DragDetails = juce::DragAndDropTarget::SourceDetails;
    class OpennessRestorer;

    QvTreeViewItem();
    virtual ~QvTreeViewItem();

    // What a row is like.

    virtual bool mightContainSubItems() = 0;
    /// Unique among its siblings. Without one, the item and all below it are left out of the openness state.
    virtual juce::String getUniqueName() const { return {}; }
    /// Negative: as far as the right edge of the view.
    virtual int getItemWidth() const { return -1; }
    /// Call treeHasChanged() when it changes.
    virtual int getItemHeight() const { return 20; }
    virtual bool canBeSelected() const { return true; }
    virtual juce::String getTooltip() { return {}; }

    /// Asked whenever the row comes into view. The component may outlive its item, until the next layout or the
    /// release of a button that was pressed on it: it holds the item by a juce::WeakReference.
    virtual std::unique_ptr<juce::Component> createItemComponent() { return nullptr; }
    virtual void paintItem(juce::Graphics&, int /*width*/, int /*height*/) {}
    virtual void paintOpenCloseButton(juce::Graphics& g, const juce::Rectangle<float>& area, juce::Colour background,
                                      bool isMouseOver);
    virtual void paintHorizontalConnectingLine(juce::Graphics& g, const juce::Line<float>& line);
    virtual void paintVerticalConnectingLine(juce::Graphics& g, const juce::Line<float>& line);

    // What it is told. Mouse events are in the row's coordinates.

    virtual void itemOpennessChanged(bool /*isNowOpen*/) {}
    virtual void itemSelectionChanged(bool /*isNowSelected*/) {}
    virtual void itemClicked(const juce::MouseEvent&) {}
    /// Opens or closes it.
    virtual void itemDoubleClicked(const juce::MouseEvent&);
    /// Only the items below the one that was added to a tree, or made its root, hear this.
    virtual void ownerViewChanged(QvTreeView*) {}

    /// Void or an empty string starts no drag.
    virtual juce::var getDragSourceDescription() { return {}; }
    virtual bool isInterestedInDragSource(const DragDetails&) { return false; }
    virtual void itemDropped(const DragDetails&, int /*insertIndex*/) {}
    /// Whether a drop among the sub-items replaces the item. Behind the very last of them, and on a closed item, it
    /// goes beside the item instead.
    virtual bool isReplacedBy(const DragDetails&) const { return false; }
    virtual bool isInterestedInFileDrag(const juce::StringArray& /*files*/) { return false; }
    virtual void filesDropped(const juce::StringArray& /*files*/, int /*insertIndex*/) {}

    // Structure.

    QvTreeView* getOwnerView() const;
    QvTreeViewItem* getParentItem() const { return parentItem; }
    QvTreeViewItem* getTopLevelItem();
    int getNumSubItems() const { return static_cast<int>(subItems.size()); }
    /// Null for an index out of range.
    QvTreeViewItem* getSubItem(int index) const;
    /// A position out of range appends.
    void addSubItem(std::unique_ptr<QvTreeViewItem> item, int insertPosition = -1);
    /// Keep the result to put the item elsewhere, or drop it to delete the item.
    std::unique_ptr<QvTreeViewItem> removeSubItem(int index);
    void clearSubItems();
    /// 0 without a parent.
    int getIndexInParent() const;
    bool isLastOfSiblings() const;

    // Openness.

    bool isOpen() const;
    void setOpen(bool shouldBeOpen);
    Openness getOpenness() const { return openness; }
    void setOpenness(Openness newOpenness);
    void restoreToDefaultOpenness() { setOpenness(opennessDefault); }
    bool isFullyOpen() const;
    bool areAllParentsOpen() const;
    /// The item whose row stands for this one: the outermost closed ancestor, or else itself.
    QvTreeViewItem* getDeepestOpenParentItem();

    /// An element "OPEN" or "CLOSED". If it may, it gives null for what the tree's default openness says anyway.
    std::unique_ptr<juce::XmlElement> getOpennessState(bool canReturnNull = true) const;
    void restoreOpennessState(const juce::XmlElement& state);
    /// The unique names from the root down, as a path.
    juce::String getItemIdentifierString() const;
    /// Opens the ancestors of what it finds.
    QvTreeViewItem* findItemFromIdentifierString(const juce::String& identifier);

    // Selection.

    bool isSelected() const { return selected; }
    void setSelected(bool shouldBeSelected, bool deselectOthersFirst,
                     juce::NotificationType notification = juce::sendNotification);
    void deselectAllRecursively(QvTreeViewItem* itemToIgnore = nullptr);
    /// A negative depth counts all levels.
    int countSelectedItemsRecursively(int depth) const;
    /// Each item comes before its sub-items.
    QvTreeViewItem* getSelectedItemWithIndex(int index);

    // Rows. Positions are those of the last layout.

    int getNumRows() const;
    /// Row 0 is this item's.
    QvTreeViewItem* getItemOnRow(int row);
    /// An item that is hidden in a closed one has that one's row.
    int getRowNumberInTree() const;
    QvTreeViewItem* getNextVisibleItem(bool descend) const;
    int getIndentX() const;
    /// The row together with the visible rows below it.
    juce::Rectangle<int> getItemPosition(bool relativeToView) const;
    /// The row alone, in the content's coordinates.
    juce::Rectangle<int> getRowBounds() const { return getItemPosition(false).withHeight(itemHeight); }
    void repaintItem() const;
    /// Has the tree laid out again, soon.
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
    /// This item and the visible ones below it whose rows reach into that part of the content, from the top.
    void collectRowsIn(juce::Range<int> span, WeakItems& items);

    /// The origin is at the content's left edge and the row's top.
    void paintRow(juce::Graphics& g, int contentWidth, bool isMouseOverButton);
    void paintFace(juce::Graphics& g, int contentWidth);
    void paintConnectingLines(juce::Graphics& g, int depth);

    juce::Component::SafePointer<QvTreeView> ownerView;
    QvTreeViewItem* parentItem = nullptr;
    std::vector<std::unique_ptr<QvTreeViewItem>> subItems;

    int y = 0;
    int itemWidth = 0, itemHeight = 0;
    /// With the visible rows below. The width includes the indent.
    int totalWidth = 0, totalHeight = 0;

    Openness openness = opennessDefault;
    bool selected = false;
    bool drawLinesInside = false;
    bool drawsInLeftMargin = false, drawsInRightMargin = false;

    JUCE_DECLARE_WEAK_REFERENCEABLE(QvTreeViewItem)
    JUCE_DECLARE_NON_COPYABLE(QvTreeViewItem)
};

/// Spans the rebuilding of an item's sub-items, and then opens those again whose names were open.
class QvTreeViewItem::OpennessRestorer
{
public:
    explicit OpennessRestorer(QvTreeViewItem& rebuilt) : item(rebuilt), state(rebuilt.getOpennessState()) {}
    ~OpennessRestorer();

private:
    QvTreeViewItem& item;
    const std::unique_ptr<juce::XmlElement> state;
};

/// Adds an element "SELECTED" for each selected item, from this one down.
void addAllSelectedCustomItemIds(const QvTreeViewItem& item, juce::XmlElement& parent);

} // namespace Sampler
