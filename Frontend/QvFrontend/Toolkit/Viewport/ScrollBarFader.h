// Fades a scroll bar in when the user needs it, and out when it hasn't been used for a while.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Changes only the transparency and the visibility of the scroll bar. So other code may move the scroll bar during a
/// fade.
class ScrollBarFader : private juce::Timer
{
public:
    static constexpr int slowFadeMs = 300, quickFadeMs = 100;

    explicit ScrollBarFader(juce::ScrollBar& fadedBar) : bar(fadedBar) {}

    /// Shows the scroll bar. It stays visible until countIdleTick() hides it.
    void wake(int fadeMs);
    /// Call this regularly while the scroll bar isn't used. The eighth call after the last wake() hides the scroll bar.
    void countIdleTick();

    void show(int fadeMs);
    /// Starts to fade out the scroll bar. The component is hidden at once, so that it ignores the mouse. During the
    /// fade, its parent has to draw it with paintWhileFadingOut().
    void hide();
    bool isFading() const { return isTimerRunning(); }

    /// Paints the scroll bar while it fades out. `g` must use the coordinates of the scroll bar's parent.
    void paintWhileFadingOut(juce::Graphics& g) const;

private:
    void fadeTo(float alpha, int fadeMs);
    void timerCallback() override;

    juce::ScrollBar& bar;
    bool isAwake = false;
    int idleTicks = 0;

    float startAlpha = 0.0f, endAlpha = 0.0f;
    double startMs = 0.0, lengthMs = 0.0;
};

} // namespace Sampler
