#include "QvFrontend/Toolkit/Dialogs/CallOutPlacement.h"

#include <array>
#include <limits>

namespace Sampler
{
namespace
{

/// One side of the component next to which a window opens. `anchor` is the middle of this side. The centre of the
/// window can be anywhere on the line `centres`.
struct Side
{
    juce::Point<float> anchor;
    juce::Line<float> centres;
};

std::array<Side, 4> getSides(juce::Rectangle<int> target, float halfWidth, float halfHeight)
{
    const auto side = [](int x, int y, juce::Point<float> outwards, juce::Point<float> along)
    {
        const auto anchor = juce::Point(x, y).toFloat();
        return Side{anchor, {anchor + outwards - along, anchor + outwards + along}};
    };
    const juce::Point<float> across(halfWidth - 2.0f, 0.0f), upright(0.0f, halfHeight - 2.0f);
    return {side(target.getCentreX(), target.getBottom(), {0.0f, halfHeight}, across),
            side(target.getRight(), target.getCentreY(), {halfWidth, 0.0f}, upright),
            side(target.getX(), target.getCentreY(), {-halfWidth, 0.0f}, upright),
            side(target.getCentreX(), target.getY(), {0.0f, -halfHeight}, across)};
}

} // namespace

juce::Rectangle<int> placeBeside(int width, int height, juce::Rectangle<int> target, juce::Rectangle<int> available)
{
    constexpr float penaltyForNotFitting = 1000.0f;
    const juce::Point<float> half(static_cast<float>(width) / 2.0f, static_cast<float>(height) / 2.0f);
    const auto centreArea = available.reduced(width / 2, height / 2).toFloat();

    juce::Point<float> bestCentre;
    float bestDistance = std::numeric_limits<float>::max();
    for (const auto& [anchor, centres] : getSides(target, half.x, half.y))
    {
        const juce::Line<float> allowed(centreArea.getConstrainedPoint(centres.getStart()),
                                        centreArea.getConstrainedPoint(centres.getEnd()));
        const auto centre = allowed.findNearestPointTo(target.getCentre().toFloat());
        const float distance =
            centre.getDistanceFrom(anchor) + (centreArea.intersects(centres) ? 0.0f : penaltyForNotFitting);
        if (distance < bestDistance)
        {
            bestDistance = distance;
            bestCentre = centre;
        }
    }
    return juce::Rectangle(width, height).withPosition((bestCentre - half).toInt());
}

} // namespace Sampler
