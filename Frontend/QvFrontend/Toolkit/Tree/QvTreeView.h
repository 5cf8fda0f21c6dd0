// A scrollable tree. The user can open, close, select and drag its rows, and drop files and other objects on them.
//
// We don't use juce::TreeView, because it has two limits: items must not be deleted in their own mouse callbacks, and a
// dropped object can't replace a row.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

/// Uses the colour IDs of juce::TreeView. After items have changed, the tree updates its layout a moment later.
/// Functions that need the positions of the rows, such as getItemAt(), update the layout first. Rows can be dragged
/// only if a parent of the tree is a juce::DragAndDropContainer. Message thread only.
class QvTreeView : public juce::Component,
                   public juce::SettableTooltipClient,
                   public juce::FileDragAndDropTarget,
                   public juce::DragAndDropTarget
{
public:
    explicit QvTreeView(const juce::String& name = {});
    ~QvTreeView() override;

    /// The caller keeps the ownership of the root item, and may delete it before the tree.
    void setRootItem(QvTreeViewItem* newRoot);
    QvTreeViewItem* getRootItem() const { return rootItem; }
    void deleteRootItem();
    /// If the root item becomes hidden, it is also opened, because otherwise the tree would be empty.
    void setRootItemVisible(bool shouldBeVisible);
    bool isRootItemVisible() const { return rootItemVisible; }

    void setDefaultOpenness(bool isOpenByDefault);
    bool areItemsOpenByDefault() const { return defaultOpenness; }
    void setOpenCloseButtonsVisible(bool shouldBeVisible);
    bool areOpenCloseButtonsVisible() const { return openCloseButtonsVisible; }
    void setMultiSelectEnabled(bool canSelectSeveral) { multiSelectEnabled = canSelectSeveral; }
    /// A negative size selects the default, 20 pixels.
    void setIndentSize(int pixels);
    int getIndentSize() const { return indentSize < 0 ? 20 : indentSize; }
    /// Sets the size of the image that follows the pointer during a drag. If the width or the height is negative, the
    /// image is as large as the row.
    void setDragSnapshotSize(int width, int height) { dragSnapshotSize = {width, height}; }
    QvViewport* getViewport() const { return viewport.get(); }

    void clearSelectedItems();
    int getNumSelectedItems(int maximumDepth = -1) const;
    QvTreeViewItem* getSelectedItem(int index) const;
    int getNumRowsInTree() const;
    QvTreeViewItem* getItemOnRow(int row) const;
    /// Returns the item at this distance from the top edge of the visible area, or null.
    QvTreeViewItem* getItemAt(int y) const;
    QvTreeViewItem* findItemFromIdentifierString(const juce::String& identifier) const;
    void scrollToKeepItemVisible(QvTreeViewItem* item);

    /// Returns which items are open and which are selected. Returns null if there is no root item, or if it has no
    /// unique name.
    std::unique_ptr<juce::XmlElement> getOpennessState(bool includeScrollPosition) const;
    void restoreOpennessState(const juce::XmlElement& state, bool restoreSelection);

    void itemsChanged();
    /// Updates the layout now if items have changed since the last layout.
    void recalculateIfNeeded();

    // keyPressed() calls these functions for the keys that it handles.
    void moveSelectedRow(int delta);
    void moveByPages(int pages);
    bool toggleOpenSelectedItem();
    void moveOutOfSelectedItem();
    void moveIntoSelectedItem();

    void paint(juce::Graphics& g) override;
    void resized() override;
    void colourChanged() override;
    void enablementChanged() override { repaint(); }
    bool keyPressed(const juce::KeyPress& key) override;

    // The tree accepts every drag. The item under the pointer then decides whether it accepts the drop.
    bool isInterestedInDragSource(const SourceDetails&) override { return true; }
    void itemDragEnter(const SourceDetails& details) override { handleDrag({}, details); }
    void itemDragMove(const SourceDetails& details) override { handleDrag({}, details); }
    void itemDragExit(const SourceDetails&) override { hideDragHighlight(); }
    void itemDropped(const SourceDetails& details) override { handleDrop({}, details); }
    bool isInterestedInFileDrag(const juce::StringArray&) override { return true; }
    void fileDragEnter(const juce::StringArray& files, int x, int y) override { fileDragMove(files, x, y); }
    void fileDragMove(const juce::StringArray& files, int x, int y) override { handleDrag(files, {{}, this, {x, y}}); }
    void fileDragExit(const juce::StringArray&) override { hideDragHighlight(); }
    void filesDropped(const juce::StringArray& files, int x, int y) override { handleDrop(files, {{}, this, {x, y}}); }

private:
    class QvTreeViewport;
    class ContentComponent;
    class InsertPointHighlight;
    class TargetGroupHighlight;
    struct InsertPoint;

    void reopenRoot();
    void layOutNow();
    /// Returns the items whose rows overlap this vertical range of the scrolled content. Uses the positions of the last
    /// layout.
    QvTreeViewItem::WeakItems getRowsIn(juce::Range<int> span) const;
    void selectAndShow(QvTreeViewItem& item);

    /// `files` is empty if the user drags something from our own window instead of files.
    void handleDrag(const juce::StringArray& files, const SourceDetails& details);
    void handleDrop(const juce::StringArray& files, const SourceDetails& details);
    void showDragHighlight(const InsertPoint& insertPoint);
    void hideDragHighlight();

    juce::WeakReference<QvTreeViewItem> rootItem;
    int indentSize = -1;
    juce::Point<int> dragSnapshotSize{-1, -1};
    bool defaultOpenness = false;
    bool needsRecalculating = true;
    bool rootItemVisible = true;
    bool multiSelectEnabled = false;
    bool openCloseButtonsVisible = true;

    const std::unique_ptr<ContentComponent> content;
    const std::unique_ptr<QvViewport> viewport;
    std::unique_ptr<InsertPointHighlight> dragInsertPointHighlight;
    std::unique_ptr<TargetGroupHighlight> dragTargetGroupHighlight;
};

} // namespace Sampler
