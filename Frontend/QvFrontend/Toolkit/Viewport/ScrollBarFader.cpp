#include "QvFrontend/Toolkit/Viewport/ScrollBarFader.h"

namespace Sampler
{
namespace
{

constexpr int idleTicksToHide = 8;
constexpr int framesPerSecond = 50;

} // namespace

void ScrollBarFader::wake(int fadeMs)
{
    idleTicks = 0;
    if (!std::exchange(isAwake, true))
        show(fadeMs);
}

void ScrollBarFader::countIdleTick()
{
    if (isAwake && ++idleTicks == idleTicksToHide)
    {
        isAwake = false;
        hide();
    }
}

void ScrollBarFader::show(int fadeMs)
{
    if (bar.isVisible() && bar.getAlpha() == 1.0f)
        return;
    bar.setAlpha(0.0f);
    bar.setVisible(true);
    fadeTo(1.0f, fadeMs);
}

void ScrollBarFader::hide()
{
    if (bar.isShowing())
        fadeTo(0.0f, slowFadeMs);
    bar.setVisible(false);
}

void ScrollBarFader::paintWhileFadingOut(juce::Graphics& g) const
{
    if (!isFading() || endAlpha > 0.0f)
        return;
    const juce::Graphics::ScopedSaveState saved(g);
    g.setOrigin(bar.getPosition());
    if (g.reduceClipRegion(bar.getLocalBounds()))
        bar.paintEntireComponent(g, false);
}

void ScrollBarFader::fadeTo(float alpha, int fadeMs)
{
    startAlpha = bar.getAlpha();
    endAlpha = alpha;
    startMs = juce::Time::getMillisecondCounterHiRes();
    lengthMs = fadeMs;
    startTimerHz(framesPerSecond);
}

void ScrollBarFader::timerCallback()
{
    const double progress = std::min((juce::Time::getMillisecondCounterHiRes() - startMs) / lengthMs, 1.0);
    bar.setAlpha(std::lerp(startAlpha, endAlpha, static_cast<float>(progress)));
    if (endAlpha == 0.0f)
        bar.getParentComponent()->repaint(bar.getBounds());
    if (progress == 1.0)
        stopTimer();
}

} // namespace Sampler
