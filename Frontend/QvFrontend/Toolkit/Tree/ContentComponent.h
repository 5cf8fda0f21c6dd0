// What a tree's viewport scrolls: it paints the rows and takes the mouse.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"
#include "QvFrontend/Toolkit/Tree/RowComponents.h"
#include "QvFrontend/Toolkit/Widgets/OwnDoubleClick.h"

namespace Sampler
{

class QvTreeView::ContentComponent : public juce::Component, public juce::TooltipClient, public juce::AsyncUpdater
{
public:
    explicit ContentComponent(QvTreeView& tree) : owner(tree) {}

    /// Lays out first, if that is due.
    QvTreeViewItem* findItemAt(int y) const;
    /// Does nothing while a layout is due, which will call it.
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
    OwnDoubleClick doubleClick;
    /// By the first press of a double click.
    juce::WeakReference<QvTreeViewItem> firstPressed;
    bool isDragging = false;
    /// A press on a selected row may be the start of a drag of the whole selection.
    bool needSelectionOnMouseUp = false;
};

} // namespace Sampler
