#include "QvFrontend/Toolkit/Images/ShowingImages.h"

namespace Sampler
{

void drawFitted(juce::Graphics& graphics, const juce::Drawable& image, juce::Rectangle<int> area)
{
    using Placement = juce::RectanglePlacement;
    image.drawWithin(graphics, area.toFloat(), Placement::centred | Placement::onlyReduceInSize, 1);
}

void setImages(juce::ImageButton& button, const ButtonImages& images)
{
    // Use images of twice the size, so that they are sharp on high-resolution screens.
    const auto get = [](Asset asset) { return Assets::getImage(asset, 2); };
    button.setImages(false, true, true, get(images.normal), 1, {}, get(images.over), 1, images.overTint,
                     get(images.down), 1, images.downTint);
}

} // namespace Sampler
