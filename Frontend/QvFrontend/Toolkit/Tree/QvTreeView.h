// A scrolling column of rows that open, close, are selected, dragged and dropped on. It stands in for juce::TreeView,
// where a row must outlive what it is told of clicks, and a drop can't replace the row that it falls into.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

/// It takes the colour IDs of juce::TreeView. Changes of the items are laid out together, a moment later or when a
/// position is needed. Rows can be dragged if a parent is a juce::DragAndDropContainer. Message thread only.
class QvTreeView : public juce::Component,
                   public juce::SettableTooltipClient,
                   public juce::FileDragAndDropTarget,
                   public juce::DragAndDropTarget
{
public:
    explicit QvTreeView(const juce::String& name = {});
    ~QvTreeView() override;

    /// The root stays the caller's, and may go before the tree.
    void setRootItem(QvTreeViewItem* newRoot);
    QvTreeViewItem* getRootItem() const { return rootItem; }
    void deleteRootItem();
    /// A root without a row is opened.
    void setRootItemVisible(bool shouldBeVisible);
    bool isRootItemVisible() const { return rootItemVisible; }

    void setDefaultOpenness(bool isOpenByDefault);
    bool areItemsOpenByDefault() const { return defaultOpenness; }
    void setOpenCloseButtonsVisible(bool shouldBeVisible);
    bool areOpenCloseButtonsVisible() const { return openCloseButtonsVisible; }
    void setMultiSelectEnabled(bool canSelectSeveral) { multiSelectEnabled = canSelectSeveral; }
    /// Negative gives the usual 20 pixels.
    void setIndentSize(int pixels);
    int getIndentSize() const { return indentSize < 0 ? 20 : indentSize; }
    /// Of the image that follows the pointer. Negative leaves it the size of its row.
    void setDragSnapshotSize(int width, int height) { dragSnapshotSize = {width, height}; }
    QvViewport* getViewport() const { return viewport.get(); }

    void clearSelectedItems();
    int getNumSelectedItems(int maximumDepth = -1) const;
    QvTreeViewItem* getSelectedItem(int index) const;
    int getNumRowsInTree() const;
    QvTreeViewItem* getItemOnRow(int row) const;
    /// In the tree's coordinates.
    QvTreeViewItem* getItemAt(int y) const;
    QvTreeViewItem* findItemFromIdentifierString(const juce::String& identifier) const;
    void scrollToKeepItemVisible(QvTreeViewItem* item);

    /// With the selection. Null if the root has no unique name.
    std::unique_ptr<juce::XmlElement> getOpennessState(bool includeScrollPosition) const;
    void restoreOpennessState(const juce::XmlElement& state, bool restoreSelection);

    void itemsChanged();
    /// Lays out now what has changed.
    void recalculateIfNeeded();

    // What the keys do.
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

    // The item under the pointer decides what it takes.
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
    /// The items whose rows reach into that part of the content, as last laid out.
    QvTreeViewItem::WeakItems getRowsIn(juce::Range<int> span) const;
    void selectAndShow(QvTreeViewItem& item);

    /// The files are empty for a drag from within the process.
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
