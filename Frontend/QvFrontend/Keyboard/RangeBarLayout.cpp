#include "QvFrontend/Keyboard/RangeBarLayout.h"

namespace Sampler
{

RangeBarLayout::RangeBarLayout(juce::Range<float> playable, juce::Range<float> unstretched,
                               juce::Range<float> keySwitches, int transposition, int barHeight)
{
    const auto toArea = [&](juce::Range<float> span)
    { return juce::Rectangle(span.getStart(), 0.0f, span.getLength(), 0.75f * static_cast<float>(barHeight)); };
    const auto centreOn = [](juce::Rectangle<float> area) {
        return Arrows{{static_cast<int>(area.getCentreX() - 12.0f), 2, 24, 10}};
    };

    if (!playable.isEmpty())
    {
        playableArea = toArea(playable);
        unstretchedArea = toArea(unstretched);
        playableArrows = centreOn(unstretchedArea);
    }
    if (keySwitches.isEmpty())
        return;

    ksArea = toArea(keySwitches);
    ksArrows = centreOn(ksArea);
    // If the ranges overlap, place their arrows side by side. The bar shows the transposition next to the arrows of the
    // playable range: on the right if it is negative, and on the left if it is positive. So place the arrows of the key
    // switches on the other side.
    if (ksArea.getIntersection(playableArea).getWidth() > 5.0f)
    {
        const int distance = transposition < 0 ? -10 : 10;
        ksArrows.both = playableArrows.both.translated(distance, 0);
        playableArrows.both.translate(-distance, 0);
    }
}

} // namespace Sampler
