// Shows a part of a larger component, and lets the user scroll. The scroll bars lie over the content, and are visible
// only when the user needs them.

#pragma once

#include "QvFrontend/Toolkit/Viewport/ScrollBarFader.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

/// If the content becomes shorter, an empty space can appear below it. The view scrolls to remove this space, but
/// normally waits until the pointer has left the viewport. For example, a click may close a group of rows. The clicked
/// row then stays under the pointer, so that a second click hits it too.
///
/// A scroll bar fades in when the pointer comes near it or when the user turns the mouse wheel. It fades out 0.8
/// seconds after the pointer has moved away or the wheel has stopped. Message thread only.
class QvViewport : public juce::Component,
                   private juce::ComponentListener,
                   private juce::ScrollBar::Listener,
                   public juce::Timer
{
public:
    explicit QvViewport(const juce::String& name = {});
    ~QvViewport() override;

    /// Replaces the content of the viewport, and scrolls to the top left corner of the new content. If
    /// `deleteWhenNoLongerNeeded` is false, the caller keeps the ownership, and may delete the content before the
    /// viewport.
    void setViewedComponent(juce::Component* content, bool deleteWhenNoLongerNeeded = true);
    juce::Component* getViewedComponent() const { return contentComp; }

    /// Scrolls this point of the content to the top left corner of the view, or as near to it as possible.
    void setViewPosition(juce::Point<int> position, bool animate = false);
    void setViewPosition(int x, int y, bool animate = false) { setViewPosition({x, y}, animate); }
    /// Scrolls to a relative position: 0 is the left or top end of the content, and 1 is the right or bottom end.
    void setViewPositionProportionately(double x, double y, bool animate = false);
    /// Scrolls by one step if the mouse is near an edge of the view. Call this repeatedly during a drag. Returns false
    /// if nothing has moved.
    bool autoScroll(int mouseX, int mouseY, int activeBorderThickness, int maximumSpeed);

    /// Returns the visible part of the content.
    juce::Rectangle<int> getViewArea() const { return lastVisibleArea; }
    juce::Point<int> getViewPosition() const { return lastVisibleArea.getPosition(); }
    int getViewPositionX() const { return lastVisibleArea.getX(); }
    int getViewPositionY() const { return lastVisibleArea.getY(); }
    int getViewWidth() const { return lastVisibleArea.getWidth(); }
    /// The scroll bars don't reduce this size, because they lie over the content.
    int getMaximumVisibleWidth() const { return contentHolder.getWidth(); }
    int getMaximumVisibleHeight() const { return contentHolder.getHeight(); }
    bool canScrollVertically() const;
    bool canScrollHorizontally() const;

    /// The last two arguments allow the mouse wheel to scroll in a direction that has no scroll bar.
    void setScrollBarsShown(bool showVertical, bool showHorizontal, bool allowVerticalWithoutBar = false,
                            bool allowHorizontalWithoutBar = false);
    void setScrollBarPosition(bool verticalOnRight, bool horizontalAtBottom);
    /// If the thickness is 0 or less, the scroll bars have the default thickness of the LookAndFeel.
    void setScrollBarThickness(int thickness);
    int getScrollBarThickness() const;
    /// Takes effect the next time the viewport updates its layout.
    void setVerticalScrollbarMargin(int top, int bottom);
    void setSingleStepSizes(int stepX, int stepY);
    juce::ScrollBar& getVerticalScrollBar() { return *vertical.bar; }
    juce::ScrollBar& getHorizontalScrollBar() { return *horizontal.bar; }

    void setScrollOnDragEnabled(bool shouldScroll);
    bool isScrollOnDragEnabled() const { return dragToScrollListener != nullptr; }
    bool isCurrentlyScrollingOnDrag() const;

    /// Scrolls the view. Returns false if the viewport doesn't use this movement of the wheel, for example because Ctrl
    /// is pressed. Then the parent component should handle the movement. Returns true even if the view is already at
    /// the end of the content.
    bool useMouseWheelMoveIfNeeded(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel);
    static bool respondsToKey(const juce::KeyPress& key);

    virtual void visibleAreaChanged(const juce::Rectangle<int>&) {}
    virtual void viewedComponentChanged(juce::Component*) {}

    void resized() override;
    void paintOverChildren(juce::Graphics& g) override;
    void lookAndFeelChanged() override;
    /// Scrolls vertically only while the vertical scroll bar is visible, and horizontally only while the horizontal
    /// scroll bar is visible.
    bool keyPressed(const juce::KeyPress& key) override;
    void mouseEnter(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) override;
    /// Called every 100 ms while the viewport is visible. Checks whether the pointer is near a scroll bar.
    void timerCallback() override;

    /// If this is false, setViewPosition() always scrolls at once, even if its argument `animate` is true.
    bool animateMoves = false;

protected:
    /// If you override this function, call recreateScrollbars() in your constructor, because the base class has already
    /// created the default scroll bars.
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
        /// True if the scroll bar is at the right or the bottom edge.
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
    /// The view may stay scrolled down to this position, even if the content has become shorter and leaves an empty
    /// space below.
    int heldPosition = 0;
    int customScrollBarThickness = 0;
    int vScrollbarMarginTop = 0, vScrollbarMarginBottom = 0;
    juce::ComponentAnimator moveAnimator;
    std::unique_ptr<DragToScrollListener> dragToScrollListener;
    VisibilityWatcher ticking;
};

/// Returns true for the up and down keys, the page keys, Home and End, but only without modifiers.
bool isUpDownKeyPress(const juce::KeyPress& key);

} // namespace Sampler
