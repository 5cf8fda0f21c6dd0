// The range bar above the on-screen keys. With this bar, the user can stretch or move the playable range, and move the
// key switches.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvFrontend/Keyboard/RangeBarLayout.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvKeyboardComponent;

/// While the user drags a range, the bar only highlights the affected keys. When the mouse button is released, the bar
/// notifies its listeners, which then change the instrument.
class QvKeyboardScrollBar : public juce::Component
{
public:
    /// In these functions, `notes` is the number of keys by which the user wants to move a range or one of its ends. It
    /// is positive towards higher keys. The range could leave the keyboard, so the listener has to limit this number.
    class Listener
    {
    public:
        virtual void keyrangeStretchUp(int notes) = 0;
        virtual void keyrangeStretchDown(int notes) = 0;
        virtual void keyrangeDrag(int notes) = 0;
        /// Called when the user presses the mouse button on the arrows that move the key switches. When the button is
        /// released, ksKeyrangeDrag() is called.
        virtual void ksKeyrangeDragStart() = 0;
        virtual void ksKeyrangeDrag(int notes) = 0;
        virtual void resetPlayableRangeShift() = 0;
        virtual void resetKSShift() = 0;

    protected:
        ~Listener() = default;
    };

    /// `keysBelow` must outlive the bar. The bar must lie above the keys and have the same width.
    explicit QvKeyboardScrollBar(QvKeyboardComponent& keysBelow) : Component("KeyboardSliders"), keys(keysBelow) {}

    /// `notes` is the transposition of the sound in semitones. If it is negative, each pitch is on a higher key, so the
    /// playable range has moved up. Call setUnstretchedRange() afterwards to update the bar.
    void setTransposition(int notes) { transposition = notes; }
    /// Sets the lowest and the highest key that the active articulation had originally, before the user stretched or
    /// transposed it.
    void setUnstretchedRange(juce::Range<int> notes);
    const RangeBarLayout& getLayout() const { return layout; }

    /// Returns `delta`, or a smaller distance if `range` would leave the keyboard. The range includes its end.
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
    /// The positions of the arrows when the mouse button was pressed. Remembered, because the press can move the
    /// arrows.
    RangeBarLayout::Arrows pressedArrows;
    bool hasMoved = false;
};

} // namespace Sampler
