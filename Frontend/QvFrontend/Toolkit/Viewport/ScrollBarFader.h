// Fades one of a viewport's scroll bars in when it is wanted, and out when it has been left alone.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// It changes only the bar's alpha and visibility, so the bar may be moved in the middle of a fade.
class ScrollBarFader : private juce::Timer
{
public:
    static constexpr int slowFadeMs = 300, quickFadeMs = 100;

    explicit ScrollBarFader(juce::ScrollBar& fadedBar) : bar(fadedBar) {}

    /// Shows the bar unless an earlier call has, and starts the count of idle ticks again.
    void wake(int fadeMs);
    /// The eighth in a row hides what wake() has shown.
    void countIdleTick();

    void show(int fadeMs);
    /// The bar is invisible at once. paintAfterimage() draws it until it has faded.
    void hide();
    bool isFading() const { return isTimerRunning(); }

    /// In the coordinates of the bar's parent.
    void paintAfterimage(juce::Graphics& g) const;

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
