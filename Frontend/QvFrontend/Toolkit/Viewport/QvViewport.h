// A window onto a larger component, with scroll bars that lie over it and show only when they are wanted.

#pragma once

#include "QvFrontend/Toolkit/Viewport/ScrollBarFader.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

/// While the pointer is over it, a content that becomes shorter doesn't move: a second click meets what the first has.
/// A bar fades in when the pointer comes near it or the wheel turns, and out 0.8 s after. Message thread only.
class QvViewport : public juce::Component,
                   private juce::ComponentListener,
                   private juce::ScrollBar::Listener,
                   public juce::Timer
{
public:
    explicit QvViewport(const juce::String& name = {});
    ~QvViewport() override;

    /// Shows its top left corner. A content that isn't the viewport's to delete may go before it.
    void setViewedComponent(juce::Component* content, bool deleteWhenNoLongerNeeded = true);
    juce::Component* getViewedComponent() const { return contentComp; }

    /// Brings that point of the content as near to the top left as the content's size allows.
    void setViewPosition(juce::Point<int> position, bool animate = false);
    void setViewPosition(int x, int y, bool animate = false) { setViewPosition({x, y}, animate); }
    /// From 0 to 1 of the way that there is to scroll.
    void setViewPositionProportionately(double x, double y, bool animate = false);
    /// Scrolls one step while the pointer of a drag is within the border of an edge. False if nothing moved.
    bool autoScroll(int mouseX, int mouseY, int activeBorderThickness, int maximumSpeed);

    /// The part of the content that is seen.
    juce::Rectangle<int> getViewArea() const { return lastVisibleArea; }
    juce::Point<int> getViewPosition() const { return lastVisibleArea.getPosition(); }
    int getViewPositionX() const { return lastVisibleArea.getX(); }
    int getViewPositionY() const { return lastVisibleArea.getY(); }
    int getViewWidth() const { return lastVisibleArea.getWidth(); }
    /// The bars take no room.
    int getMaximumVisibleWidth() const { return contentHolder.getWidth(); }
    int getMaximumVisibleHeight() const { return contentHolder.getHeight(); }
    bool canScrollVertically() const;
    bool canScrollHorizontally() const;

    /// The wheel scrolls along each axis that has its bar, or is allowed to do without.
    void setScrollBarsShown(bool showVertical, bool showHorizontal, bool allowVerticalWithoutBar = false,
                            bool allowHorizontalWithoutBar = false);
    void setScrollBarPosition(bool verticalOnRight, bool horizontalAtBottom);
    /// 0 or less gives the look's own.
    void setScrollBarThickness(int thickness);
    int getScrollBarThickness() const;
    /// Takes effect with the next layout.
    void setVerticalScrollbarMargin(int top, int bottom);
    void setSingleStepSizes(int stepX, int stepY);
    juce::ScrollBar& getVerticalScrollBar() { return *vertical.bar; }
    juce::ScrollBar& getHorizontalScrollBar() { return *horizontal.bar; }

    /// Lets the content be dragged and flung.
    void setScrollOnDragEnabled(bool shouldScroll);
    bool isScrollOnDragEnabled() const { return dragToScrollListener != nullptr; }
    bool isCurrentlyScrollingOnDrag() const;

    /// False for a turn that is left to the parent. One that finds nothing to scroll is still used.
    bool useMouseWheelMoveIfNeeded(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel);
    static bool respondsToKey(const juce::KeyPress& key);

    virtual void visibleAreaChanged(const juce::Rectangle<int>&) {}
    virtual void viewedComponentChanged(juce::Component*) {}

    void resized() override;
    void paintOverChildren(juce::Graphics& g) override;
    void lookAndFeelChanged() override;
    /// Keys scroll only while a bar shows.
    bool keyPressed(const juce::KeyPress& key) override;
    void mouseEnter(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) override;
    /// Every 100 ms while the viewport is visible: looks whether the pointer is near a bar.
    void timerCallback() override;

    /// Without it, a move that asks to be animated happens at once too.
    bool animateMoves = false;

protected:
    /// A class that overrides this calls recreateScrollbars() in its constructor.
    virtual std::unique_ptr<juce::ScrollBar> createScrollBarComponent(bool isVertical);
    void recreateScrollbars();

private:
    class DragToScrollListener;

    struct Axis
    {
        bool takesWheel() const { return showsBar || scrollsWithoutBar; }
        void showRange(int contentLength, int viewStart, int viewLength);

        std::unique_ptr<juce::ScrollBar> bar;
        std::optional<ScrollBarFader> fader;
        int singleStep = 32;
        bool showsBar = true;
        bool scrollsWithoutBar = false;
        /// The right or the bottom.
        bool barAtFarEdge = true;
    };

    std::array<Axis*, 2> getAxes() { return {&vertical, &horizontal}; }
    bool isFading() const { return vertical.fader->isFading() || horizontal.fader->isFading(); }
    juce::Rectangle<int> getContentBounds() const;
    juce::Point<int> viewportPosToCompPos(juce::Point<int> position) const;
    juce::Point<int> getWheelMove(const juce::MouseWheelDetails& wheel, bool isShiftDown) const;
    void deleteOrRemoveContentComp();
    int getLowestPosition() const;
    void updateVisibleArea();
    void placeScrollBars();

    void componentMovedOrResized(juce::Component&, bool wasMoved, bool wasResized) override;
    void scrollBarMoved(juce::ScrollBar* bar, double newRangeStart) override;

    Axis vertical, horizontal;
    juce::Component contentHolder;
    juce::WeakReference<juce::Component> contentComp;
    bool deleteContent = true;
    juce::Rectangle<int> lastVisibleArea;
    /// The view may stay as far down as this, although the content ends above its lower edge.
    int heldPosition = 0;
    int customScrollBarThickness = 0;
    int vScrollbarMarginTop = 0, vScrollbarMarginBottom = 0;
    juce::ComponentAnimator moveAnimator;
    std::unique_ptr<DragToScrollListener> dragToScrollListener;
    VisibilityWatcher ticking;
};

/// The arrows up and down, the page keys, Home and End, without modifiers.
bool isUpDownKeyPress(const juce::KeyPress& key);

} // namespace Sampler
