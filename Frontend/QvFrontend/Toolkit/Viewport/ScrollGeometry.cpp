#include "QvFrontend/Toolkit/Viewport/ScrollGeometry.h"

namespace Sampler::ScrollGeometry
{

juce::Range<int> getVerticalBarSpan(int height, int marginTop, int marginBottom)
{
    constexpr int shortestBar = 10;
    if (height - marginTop - marginBottom > shortestBar)
        return {marginTop, height - marginBottom};
    const int margin = std::max(height - shortestBar, 0) / 2;
    return {margin, height - margin};
}

int getWheelPixels(float wheelDelta, int singleStep)
{
    if (wheelDelta == 0.0f)
        return 0;
    const float pixels = wheelDelta * 14.0f * static_cast<float>(singleStep);
    return juce::roundToInt(std::copysign(std::max(std::abs(pixels), 1.0f), pixels));
}

int getAutoScrollStep(int pointer, int viewLength, juce::Range<int> content, int border, int maximumSpeed)
{
    const int hiddenBefore = std::max(-content.getStart(), 0);
    const int hiddenAfter = std::max(content.getEnd() - viewLength, 0);
    if (pointer < border)
        return std::min({border - pointer, maximumSpeed, hiddenBefore});
    return -std::min({std::max(pointer - (viewLength - border), 0), maximumSpeed, hiddenAfter});
}

} // namespace Sampler::ScrollGeometry
