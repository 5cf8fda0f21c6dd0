// Scrolls a viewport by dragging its content, which glides on after the release.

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

    /// During a press it listens to the whole desktop, since scrolling may delete the pressed component.
    void listen(bool toDesktop);
    void stopListening();
    bool isLeftToContent(const juce::Component* pressed) const;
    std::array<GlidingOffset*, 2> getOffsets() { return {&offsetX, &offsetY}; }

    QvViewport& viewport;
    GlidingOffset offsetX, offsetY;
    juce::Point<int> dragStartViewPos;
    bool dragging = false;
};

} // namespace Sampler
