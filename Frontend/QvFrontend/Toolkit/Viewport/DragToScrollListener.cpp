/*
 * Turns a drag of the pointer into view positions of the viewport. Two offsets, one per axis, hold
 * the way that the pointer has moved since the press. Whenever an offset changes, during the drag
 * or while it glides on after the release, positionChanged() subtracts both from the view position
 * at the start of the drag. The mouse events come from the content between drags, and from the
 * whole desktop between press and release.
 */
#include "QvFrontend/Toolkit/Viewport/DragToScrollListener.h"

namespace Sampler
{
namespace
{

constexpr float dragThreshold = 8.0f;
constexpr double minimumVelocity = 0.05;

} // namespace

QvViewport::DragToScrollListener::DragToScrollListener(QvViewport& owner) : viewport(owner)
{
    for (auto* offset : getOffsets())
    {
        offset->behaviour.setMinimumVelocity(minimumVelocity);
        offset->addListener(this);
    }
    listen(false);
}

QvViewport::DragToScrollListener::~DragToScrollListener()
{
    stopListening();
}

void QvViewport::DragToScrollListener::listen(bool toDesktop)
{
    // Without this, the listener could be registered in both places, and would get the events of
    // the content twice.
    stopListening();
    if (toDesktop)
        juce::Desktop::getInstance().addGlobalMouseListener(this);
    else
        viewport.contentHolder.addMouseListener(this, true);
}

void QvViewport::DragToScrollListener::stopListening()
{
    juce::Desktop::getInstance().removeGlobalMouseListener(this);
    viewport.contentHolder.removeMouseListener(this);
}

bool QvViewport::DragToScrollListener::ignoresDragToScroll(const juce::Component* pressed) const
{
    // Goes up through the parents until a component has the flag or the viewport is reached, whose
    // own flag doesn't count.
    return pressed != nullptr && pressed != &viewport &&
           (pressed->getViewportIgnoreDragFlag() || ignoresDragToScroll(pressed->getParentComponent()));
}

void QvViewport::DragToScrollListener::mouseDown(const juce::MouseEvent&)
{
    // After the last drag, the content may still be moving. setPosition() stops it.
    for (auto* offset : getOffsets())
        offset->setPosition(offset->getPosition());
    listen(true);
}

void QvViewport::DragToScrollListener::mouseDrag(const juce::MouseEvent& event)
{
    if (juce::Desktop::getInstance().getNumDraggingMouseSources() != 1 || ignoresDragToScroll(event.eventComponent))
        return;

    const auto way = event.source.getScreenPosition() - event.source.getLastMouseDownPosition();
    if (!dragging && way.getDistanceFromOrigin() > dragThreshold)
    {
        // Store the start first, because resetting an offset can call positionChanged(), which
        // moves the view.
        dragging = true;
        dragStartViewPos = viewport.getViewPosition();
        for (auto* offset : getOffsets())
        {
            offset->setPosition(0.0);
            offset->beginDrag();
        }
    }
    if (dragging)
    {
        offsetX.drag(way.x);
        offsetY.drag(way.y);
    }
}

void QvViewport::DragToScrollListener::mouseUp(const juce::MouseEvent&)
{
    if (juce::Desktop::getInstance().getNumDraggingMouseSources() > 0)
        return;
    if (std::exchange(dragging, false))
        for (auto* offset : getOffsets())
            offset->endDrag();
    listen(false);
}

void QvViewport::DragToScrollListener::positionChanged(GlidingOffset&, double)
{
    viewport.setViewPosition(dragStartViewPos - juce::Point(offsetX.getPosition(), offsetY.getPosition()).toInt());
}

} // namespace Sampler
