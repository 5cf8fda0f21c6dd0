// Lets the user scroll a viewport by dragging its content. After the release, the content keeps moving for a moment.

#pragma once

#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

using GlidingOffset = juce::AnimatedPosition<juce::AnimatedPositionBehaviours::ContinuousWithMomentum>;

class QvViewport::DragToScrollListener : private juce::MouseListener, private GlidingOffset::Listener
{
public:
    explicit DragToScrollListener(QvViewport& owner);
    ~DragToScrollListener() override;

    bool isDragging() const { return dragging; }

private:
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent&) override;
    void positionChanged(GlidingOffset&, double) override;

    /// Starts to receive the mouse events of the whole desktop if `toDesktop` is true, and otherwise only those of the
    /// content. While a button is pressed, `toDesktop` must be true, because scrolling may delete the component on
    /// which the press began.
    void listen(bool toDesktop);
    void stopListening();
    bool ignoresDragToScroll(const juce::Component* pressed) const;
    std::array<GlidingOffset*, 2> getOffsets() { return {&offsetX, &offsetY}; }

    QvViewport& viewport;
    GlidingOffset offsetX, offsetY;
    juce::Point<int> dragStartViewPos;
    bool dragging = false;
};

} // namespace Sampler
