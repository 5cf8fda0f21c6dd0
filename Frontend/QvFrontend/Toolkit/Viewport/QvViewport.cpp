/*
 * Scrolls by moving the content inside a holder that is as large as the viewport. The wheel, the
 * scroll bars, the keys, dragging and automatic scrolling all end in setViewPosition(), which
 * clamps the target and moves the content. The move comes back through componentMovedOrResized()
 * to updateVisibleArea(), which updates the bars and reports the new visible area. `heldPosition`
 * can allow an empty space below content that has shrunk. The timer gives up this space when the
 * pointer has left, and tells the faders whether the pointer is near a bar.
 */
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

#include "QvFrontend/Toolkit/Viewport/DragToScrollListener.h"
#include "QvFrontend/Toolkit/Viewport/ScrollGeometry.h"

namespace Sampler
{
namespace
{

constexpr int tickMs = 100;
constexpr int moveMs = 90;
/// A scroll bar appears when the pointer is at most this many pixels away from it.
constexpr int barReach = 2;

} // namespace

bool isUpDownKeyPress(const juce::KeyPress& key)
{
    using Key = juce::KeyPress;
    const std::array codes{Key::upKey, Key::downKey, Key::pageUpKey, Key::pageDownKey, Key::homeKey, Key::endKey};
    return std::ranges::any_of(codes, [&](int code) { return key == code; });
}

QvViewport::QvViewport(const juce::String& name) : Component(name), ticking(*this, *this, tickMs)
{
    setInterceptsMouseClicks(false, true);
    setWantsKeyboardFocus(true);
    contentHolder.setInterceptsMouseClicks(false, true);
    addAndMakeVisible(contentHolder);
    recreateScrollbars();
}

QvViewport::~QvViewport()
{
    dragToScrollListener.reset();
    // Borrowed content must lose its listener, and owned content must be deleted, which the weak
    // reference doesn't do.
    deleteOrRemoveContentComp();
}

std::unique_ptr<juce::ScrollBar> QvViewport::createScrollBarComponent(bool isVertical)
{
    return std::make_unique<juce::ScrollBar>(isVertical);
}

// Replaces both bars, so references from getVerticalScrollBar() and getHorizontalScrollBar()
// become invalid. updateVisibleArea() uses both bars, and therefore runs only after the loop.
void QvViewport::recreateScrollbars()
{
    for (auto* axis : getAxes())
    {
        axis->fader.reset();
        axis->bar = createScrollBarComponent(axis == &vertical);
        axis->fader.emplace(*axis->bar);
        axis->bar->addListener(this);
        addChildComponent(*axis->bar);
    }
    updateVisibleArea();
}

void QvViewport::setViewedComponent(juce::Component* content, bool deleteWhenNoLongerNeeded)
{
    if (content == contentComp)
        return;
    deleteOrRemoveContentComp();
    contentComp = content;
    deleteContent = deleteWhenNoLongerNeeded;
    if (content != nullptr)
    {
        contentHolder.addAndMakeVisible(content);
        setViewPosition({});
        content->addComponentListener(this);
    }
    // The listener must be attached by now, because updateVisibleArea() may move the content and
    // relies on being called again. In viewedComponentChanged(), getViewArea() still returns the
    // area of the old content.
    viewedComponentChanged(content);
    updateVisibleArea();
}

void QvViewport::deleteOrRemoveContentComp()
{
    // Clear the reference first, so that code that runs during the deletion already finds no
    // content. The result is null if the owner of borrowed content has deleted it.
    auto* content = std::exchange(contentComp, nullptr).get();
    if (content == nullptr)
        return;
    content->removeComponentListener(this);
    moveAnimator.cancelAllAnimations(false);
    if (deleteContent)
        delete content;
    else
        contentHolder.removeChildComponent(content);
}

juce::Rectangle<int> QvViewport::getContentBounds() const
{
    return contentComp != nullptr ? contentComp->getBoundsInParent() : juce::Rectangle<int>();
}

int QvViewport::getLowestPosition() const
{
    // If a view of 300 pixels is held at 1612 and the content shrinks to 1000 pixels, the result
    // is max(700, min(1612, 850), 0) = 850. Once the held position is 0, the result is 700.
    const int height = getContentBounds().getHeight(), viewHeight = getMaximumVisibleHeight();
    // If the content has become shorter, the view may stay at `heldPosition`, although there is an empty space below
    // the content. But this space may cover at most half of the view.
    return std::max({height - viewHeight, std::min(heldPosition, height - viewHeight / 2), 0});
}

// Clamps a view position and converts it to the position of the content, which has the opposite
// sign: (0, 88) becomes (0, -88). The inverse transform is needed because getBoundsInParent()
// includes the transform of the content, but setBounds() expects a position without it. Call this
// only if there is content.
juce::Point<int> QvViewport::viewportPosToCompPos(juce::Point<int> position) const
{
    const auto content = getContentBounds();
    const juce::Point clamped(std::clamp(position.x, 0, std::max(content.getWidth() - getMaximumVisibleWidth(), 0)),
                              std::clamp(position.y, 0, getLowestPosition()));
    return (-clamped).transformedBy(contentComp->getTransform().inverted());
}

void QvViewport::setViewPosition(juce::Point<int> position, bool animate)
{
    if (contentComp == nullptr)
        return;
    // Scrolling up gives up held space below the content, and scrolling down never brings it back.
    heldPosition = std::min(heldPosition, position.y);
    const auto target = contentComp->getBounds().withPosition(viewportPosToCompPos(position));
    if (animate && animateMoves)
        moveAnimator.animateComponent(contentComp, target, 1.0f, moveMs, false, 1.0, 1.0);
    else
        contentComp->setBounds(target);
}

void QvViewport::setViewPositionProportionately(double x, double y, bool animate)
{
    // With 2000 pixels of content in a view of 300, y = 0.5 gives 0.5 * 1700 = 850. If the content
    // is smaller than the view, the factor is negative, and setViewPosition() clamps the result.
    const auto content = getContentBounds();
    setViewPosition(juce::roundToInt(x * (content.getWidth() - getWidth())),
                    juce::roundToInt(y * (content.getHeight() - getHeight())), animate);
}

bool QvViewport::autoScroll(int mouseX, int mouseY, int activeBorderThickness, int maximumSpeed)
{
    using ScrollGeometry::getAutoScrollStep;
    const auto content = getContentBounds();
    const juce::Point step(
        getAutoScrollStep(mouseX, getWidth(), content.getHorizontalRange(), activeBorderThickness, maximumSpeed),
        getAutoScrollStep(mouseY, getHeight(), content.getVerticalRange(), activeBorderThickness, maximumSpeed));
    setViewPosition(getViewPosition() - step);
    return !step.isOrigin();
}

bool QvViewport::canScrollVertically() const
{
    // Content that fits can still count as scrollable, as long as a held position keeps its top
    // above the view.
    return !getLocalBounds().getVerticalRange().contains(getContentBounds().getVerticalRange());
}

bool QvViewport::canScrollHorizontally() const
{
    return !getLocalBounds().getHorizontalRange().contains(getContentBounds().getHorizontalRange());
}

void QvViewport::setScrollBarsShown(bool showVertical, bool showHorizontal, bool allowVerticalWithoutBar,
                                    bool allowHorizontalWithoutBar)
{
    vertical.showsBar = showVertical;
    horizontal.showsBar = showHorizontal;
    vertical.scrollsWithoutBar = allowVerticalWithoutBar;
    horizontal.scrollsWithoutBar = allowHorizontalWithoutBar;
    updateVisibleArea();
}

void QvViewport::setScrollBarPosition(bool verticalOnRight, bool horizontalAtBottom)
{
    vertical.barAtFarEdge = verticalOnRight;
    horizontal.barAtFarEdge = horizontalAtBottom;
    resized();
}

void QvViewport::setScrollBarThickness(int thickness)
{
    customScrollBarThickness = thickness;
    updateVisibleArea();
}

int QvViewport::getScrollBarThickness() const
{
    return customScrollBarThickness > 0 ? customScrollBarThickness : getLookAndFeel().getDefaultScrollbarWidth();
}

void QvViewport::setVerticalScrollbarMargin(int top, int bottom)
{
    vScrollbarMarginTop = top;
    vScrollbarMarginBottom = bottom;
}

void QvViewport::setSingleStepSizes(int stepX, int stepY)
{
    horizontal.singleStep = stepX;
    vertical.singleStep = stepY;
    updateVisibleArea();
}

void QvViewport::setScrollOnDragEnabled(bool shouldScroll)
{
    if (shouldScroll != isScrollOnDragEnabled())
        dragToScrollListener = shouldScroll ? std::make_unique<DragToScrollListener>(*this) : nullptr;
}

bool QvViewport::isCurrentlyScrollingOnDrag() const
{
    return isScrollOnDragEnabled() && dragToScrollListener->isDragging();
}

void QvViewport::Axis::showRange(int contentLength, int viewStart, int viewLength)
{
    // Don't notify the listeners, because scrollBarMoved() would try to scroll again.
    bar->setRangeLimits(0, contentLength, juce::dontSendNotification);
    // The limits are set first, because the bar constrains its current range to them. If 1900
    // pixels of content are held at 1700 in a view of 300, the bar therefore shows its end
    // position, 1600, while the view stays at 1700.
    bar->setCurrentRange(juce::Range<double>::withStartAndLength(viewStart, viewLength), juce::dontSendNotification);
    bar->setSingleStepSize(singleStep);
}

void QvViewport::placeScrollBars()
{
    const int thickness = getScrollBarThickness();
    const auto span = ScrollGeometry::getVerticalBarSpan(getHeight(), vScrollbarMarginTop, vScrollbarMarginBottom);
    vertical.bar->setBounds(vertical.barAtFarEdge ? getWidth() - thickness : 0, span.getStart(), thickness,
                            span.getLength());
    horizontal.bar->setBounds(0, horizontal.barAtFarEdge ? getHeight() - thickness : 0, getWidth(), thickness);
}

void QvViewport::updateVisibleArea()
{
    contentHolder.setBounds(getLocalBounds());
    placeScrollBars();

    const auto content = getContentBounds();
    const auto origin = -content.getPosition();
    horizontal.showRange(content.getWidth(), origin.x, getWidth());
    vertical.showRange(content.getHeight(), origin.y, getHeight());

    // If the content isn't where it should be, move it there. The move calls this function again, so there is nothing
    // else to do here.
    if (contentComp != nullptr && contentComp->getPosition() != viewportPosToCompPos(origin))
        return contentComp->setTopLeftPosition(viewportPosToCompPos(origin));

    // At the held position 1700, content of 1900 pixels fills only min(1900 - 1700, 300) = 200
    // pixels of the view.
    const juce::Rectangle visibleArea(origin.x, origin.y, std::min(content.getWidth() - origin.x, getWidth()),
                                      std::min(content.getHeight() - origin.y, getHeight()));
    // The new area is stored before the call, so that getViewArea() is already correct in
    // visibleAreaChanged().
    if (std::exchange(lastVisibleArea, visibleArea) != visibleArea)
        visibleAreaChanged(visibleArea);
}

void QvViewport::resized()
{
    updateVisibleArea();
}

void QvViewport::lookAndFeelChanged()
{
    placeScrollBars();
}

void QvViewport::componentMovedOrResized(juce::Component&, bool, bool wasResized)
{
    // This must come before updateVisibleArea(), because getViewPositionY() still returns the
    // position from before the resize.
    if (wasResized && getLocalBounds().contains(getMouseXYRelative()))
        heldPosition = getViewPositionY();
    updateVisibleArea();
}

void QvViewport::scrollBarMoved(juce::ScrollBar* bar, double newRangeStart)
{
    const int start = juce::roundToInt(newRangeStart);
    setViewPosition(bar->isVertical() ? getViewPosition().withY(start) : getViewPosition().withX(start));
}

bool QvViewport::respondsToKey(const juce::KeyPress& key)
{
    return isUpDownKeyPress(key) || key == juce::KeyPress::leftKey || key == juce::KeyPress::rightKey;
}

bool QvViewport::keyPressed(const juce::KeyPress& key)
{
    // If only the horizontal bar is visible, the up and down keys, the page keys, Home and End go
    // to that bar too.
    if (vertical.bar->isVisible() && isUpDownKeyPress(key))
        return vertical.bar->keyPressed(key);
    return horizontal.bar->isVisible() && respondsToKey(key) && horizontal.bar->keyPressed(key);
}

// With a single permitted axis, the whole movement goes to it: a vertical turn scrolls sideways if
// only the horizontal axis takes the wheel. If both do, Shift turns a purely vertical movement
// sideways. Such a turn keeps the step size of the vertical axis. The caller must check that at
// least one axis takes the wheel, because the first case would scroll vertically even if none did.
juce::Point<int> QvViewport::getWheelMove(const juce::MouseWheelDetails& wheel, bool isShiftDown) const
{
    const int x = ScrollGeometry::getWheelPixels(wheel.deltaX, horizontal.singleStep);
    const int y = ScrollGeometry::getWheelPixels(wheel.deltaY, vertical.singleStep);
    if (!horizontal.takesWheel())
        return {0, y};
    if (!vertical.takesWheel())
        return {x != 0 ? x : y, 0};
    return x == 0 && isShiftDown ? juce::Point(y, 0) : juce::Point(x, y);
}

bool QvViewport::useMouseWheelMoveIfNeeded(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (event.mods.isCtrlDown() || event.mods.isAltDown() || !(vertical.takesWheel() || horizontal.takesWheel()))
        return false;
    for (auto* axis : getAxes())
        if (axis->showsBar)
            axis->fader->wake(ScrollBarFader::quickFadeMs);

    const auto move = getWheelMove(wheel, event.mods.isShiftDown());
    if (move.isOrigin())
        return false;
    setViewPosition(getViewPosition() - move, true);
    return true;
}

void QvViewport::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (!useMouseWheelMoveIfNeeded(event, wheel))
        Component::mouseWheelMove(event, wheel);
}

void QvViewport::mouseEnter(const juce::MouseEvent&)
{
    for (auto* axis : getAxes())
        if (!isFading())
            axis->fader->show(ScrollBarFader::slowFadeMs);
}

void QvViewport::mouseExit(const juce::MouseEvent&)
{
    for (auto* axis : getAxes())
        if (!isFading())
            axis->fader->hide();
}

void QvViewport::timerCallback()
{
    const auto pointer = getMouseXYRelative();
    // exchange() clears the held position, so the layout is updated once after the pointer has
    // left, and not at every tick.
    if (!getLocalBounds().contains(pointer) && std::exchange(heldPosition, 0) > 0)
        updateVisibleArea();
    for (auto* axis : getAxes())
    {
        // For a bar that starts at x = 392, the pointer counts as near from x = 390 on.
        if (axis->bar->getBounds().expanded(barReach).contains(pointer))
            axis->fader->wake(ScrollBarFader::slowFadeMs);
        else
            axis->fader->countIdleTick();
    }
}

void QvViewport::paintOverChildren(juce::Graphics& g)
{
    // During a fade-out, the bar is already hidden as a component and takes no more keys, so its
    // fading picture has to be painted here, over the content.
    for (const auto* axis : getAxes())
        axis->fader->paintWhileFadingOut(g);
}

} // namespace Sampler
