// The component that a tree scrolls. It paints the rows and handles the mouse.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"
#include "QvFrontend/Toolkit/Tree/RowComponents.h"
#include "QvFrontend/Toolkit/Widgets/DoubleClickDetector.h"

namespace Sampler
{

class QvTreeView::ContentComponent : public juce::Component, public juce::TooltipClient, public juce::AsyncUpdater
{
public:
    explicit ContentComponent(QvTreeView& tree) : owner(tree) {}

    /// Returns the item whose row contains this y coordinate, or null. Updates the layout first if items have changed.
    QvTreeViewItem* findItemAt(int y) const;
    /// Creates, moves and deletes the components of the visible rows. Does nothing if items have changed since the last
    /// layout, because the next layout calls this function again.
    void updateComponents();

    void paint(juce::Graphics& g) override;
    juce::String getTooltip() override;
    void mouseMove(const juce::MouseEvent& event) override { updateButtonUnderMouse(event); }
    void mouseExit(const juce::MouseEvent&) override { setButtonUnderMouse(nullptr); }
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void mouseDoubleClick(const juce::MouseEvent& event) override;

private:
    void handleAsyncUpdate() override { owner.recalculateIfNeeded(); }

    bool isInButtonColumn(const QvTreeViewItem& item, int x) const;
    void updateButtonUnderMouse(const juce::MouseEvent& event);
    void setButtonUnderMouse(QvTreeViewItem* item);

    void pressRow(QvTreeViewItem& item, const juce::MouseEvent& event);
    void selectBasedOnModifiers(QvTreeViewItem& item, juce::ModifierKeys modifiers);
    void extendSelectionTo(const QvTreeViewItem& item);
    void startDragging(QvTreeViewItem& item, const juce::MouseEvent& event);
    juce::Image createDragImage(juce::Rectangle<int> row);

    QvTreeView& owner;
    RowComponents rowComponents{*this};
    juce::WeakReference<QvTreeViewItem> buttonUnderMouse;
    DoubleClickDetector doubleClick;
    /// The item under the first press of a double click. The double click counts only if the second press hits this
    /// item too.
    juce::WeakReference<QvTreeViewItem> firstPressed;
    bool isDragging = false;
    /// True after a press on a selected row. Its selection changes only when the button is released, because the user
    /// may want to drag all selected rows.
    bool needSelectionOnMouseUp = false;
};

} // namespace Sampler
