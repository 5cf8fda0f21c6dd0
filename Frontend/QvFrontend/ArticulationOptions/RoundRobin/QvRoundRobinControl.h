// A ring with one segment for each round robin, clockwise from the top.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The segments of enabled round robins are white, and those of disabled ones are dark. A segment is green while its
/// round robin is playing.
class QvRoundRobinControl : public juce::Component
{
public:
    class Listener
    {
    public:
        /// Called when the user clicks a segment. The listener has to enable or disable the round robin, because this
        /// control doesn't do it.
        virtual void onRoundRobinStateChanged(QvRoundRobinControl& control, std::size_t index, bool newState) = 0;

    protected:
        ~Listener() = default;
    };

    QvRoundRobinControl() : Component("RRSelect") {}

    void setRRCount(std::size_t count);
    void setRRState(std::size_t index, bool enabled) { set(index, &RRState::enabled, enabled); }
    void setRRPlaying(std::size_t index, bool playing) { set(index, &RRState::playing, playing); }

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    juce::Rectangle<float> getOuterCircleBounds() const;
    float getSegmentAngle() const { return juce::MathConstants<float>::twoPi / static_cast<float>(segments.size()); }

    void paint(juce::Graphics& g) override;
    void mouseDown(const juce::MouseEvent& event) override;

private:
    struct RRState
    {
        bool enabled = false, playing = false;
    };

    void set(std::size_t index, bool RRState::*flag, bool value);
    void notifyListeners(std::size_t index, bool newState);

    std::vector<RRState> segments;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
