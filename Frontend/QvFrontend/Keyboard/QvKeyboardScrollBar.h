// The strip above the keys on which the playing range and the key switches are stretched and moved.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvFrontend/Keyboard/RangeBarLayout.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvKeyboardComponent;

/// It changes nothing itself. During a gesture it marks the keys concerned, and at the release it reports.
class QvKeyboardScrollBar : public juce::Component
{
public:
    /// Notes count upwards, and aren't limited.
    class Listener
    {
    public:
        virtual void keyrangeStretchUp(int notes) = 0;
        virtual void keyrangeStretchDown(int notes) = 0;
        virtual void keyrangeDrag(int notes) = 0;
        /// Always followed by ksKeyrangeDrag().
        virtual void ksKeyrangeDragStart() = 0;
        virtual void ksKeyrangeDrag(int notes) = 0;
        virtual void resetPlayableRangeShift() = 0;
        virtual void resetKSShift() = 0;

    protected:
        ~Listener() = default;
    };

    /// It stands above the keys and is as wide. They outlive it.
    explicit QvKeyboardScrollBar(QvKeyboardComponent& keysBelow) : Component("KeyboardSliders"), keys(keysBelow) {}

    /// Negative when the range has moved up. It shows at the next layout.
    void setTransposition(int notes) { transposition = notes; }
    /// The lowest and the highest key that the articulation was defined with, before its transposition.
    void setUnstretchedRange(juce::Range<int> notes);
    const RangeBarLayout& getLayout() const { return layout; }

    /// As much of a move as keeps the notes from `range`'s start to its end on the keyboard.
    static int limitMove(int delta, juce::Range<int> range);

    void resized() override;
    void paint(juce::Graphics& g) override;
    void mouseMove(const juce::MouseEvent& event) override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void mouseEnter(const juce::MouseEvent&) override { repaint(); }
    void mouseExit(const juce::MouseEvent&) override { repaint(); }

    juce::ListenerList<Listener> listeners;

private:
    enum class Gesture
    {
        none,
        stretchLowEdge,
        stretchHighEdge,
        movePlayableRange,
        moveKeySwitches
    };

    Gesture findGesture(juce::Point<int> position, int edgeReach) const;
    KeySet getAffectedKeys(int delta) const;
    void reportDrag(Gesture ended, int delta);
    void reportClick(Gesture ended, juce::Point<int> position);
    template <typename... Arguments>
    void report(void (Listener::*operation)(Arguments...), Arguments... arguments);

    void paintPlayableRange(juce::Graphics& g, float y) const;
    void paintBadge(juce::Graphics& g) const;

    QvKeyboardComponent& keys;
    RangeBarLayout layout;
    juce::Range<float> unstretchedSpan;
    int transposition = 0;
    Gesture gesture = Gesture::none;
    /// As they stood at the press, which may move them.
    RangeBarLayout::Arrows pressedArrows;
    bool hasMoved = false;
};

} // namespace Sampler
