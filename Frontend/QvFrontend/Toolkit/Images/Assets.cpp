#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler::Assets
{

std::unique_ptr<juce::Drawable> createDrawable(Asset asset)
{
    const float base = asset == Asset::triangle_arrow_up ? 2.466f : 0;
    juce::Path triangle;
    triangle.addTriangle(0, base, 2.788f, base, 1.394f, 2.466f - base);
    auto drawable = std::make_unique<juce::DrawablePath>();
    drawable->setPath(triangle.createPathWithRoundedCorners(0.4f));
    return drawable;
}

std::unique_ptr<juce::Drawable> createDrawable(Asset asset, juce::Colour colour)
{
    auto drawable = createDrawable(asset);
    drawable->replaceColour(juce::Colours::black, colour);
    return drawable;
}

} // namespace Sampler::Assets
