#include "QvFrontend/Toolkit/Images/Assets.h"

#include "QvFrontend/Toolkit/Images/Drawings.h"

namespace Sampler::Assets
{
namespace
{

void addShape(juce::DrawableComposite& drawable, const Drawing::Shape& shape)
{
    auto part = std::make_unique<juce::DrawablePath>();
    part->setPath(shape.outline);
    part->setFill(shape.fill);
    drawable.addAndMakeVisible(part.release());
}

juce::Image render(const Drawing& drawing, float scale)
{
    const auto size = (drawing.bounds * scale).getSmallestIntegerContainer();
    juce::Image image(juce::Image::ARGB, size.getWidth(), size.getHeight(), true, juce::SoftwareImageType());
    juce::Graphics graphics(image);
    graphics.addTransform(juce::AffineTransform::scale(scale));
    for (const auto& shape : drawing.shapes)
    {
        // Limit the painted area to the shape, because the time to fill a shape depends on the height of this area.
        // Some images are very tall, because they contain all frames of an animation.
        const juce::Graphics::ScopedSaveState state(graphics);
        graphics.reduceClipRegion(shape.outline.getBounds().getSmallestIntegerContainer().expanded(1));
        graphics.setFillType(shape.fill);
        graphics.fillPath(shape.outline);
    }
    return image;
}

} // namespace

std::unique_ptr<juce::Drawable> createDrawable(Asset asset)
{
    const auto drawing = makeDrawing(asset);
    auto drawable = std::make_unique<juce::DrawableComposite>();

    // A drawable is only as large as its shapes. Add an invisible rectangle, so that the drawable includes the margins
    // of the image.
    juce::Path frame;
    frame.addRectangle(drawing.bounds);
    addShape(*drawable, {frame, juce::Colours::transparentBlack});
    for (const auto& shape : drawing.shapes)
        addShape(*drawable, shape);
    drawable->resetContentAreaAndBoundingBoxToFitChildren();
    return drawable;
}

std::unique_ptr<juce::Drawable> createDrawable(Asset asset, juce::Colour colour)
{
    auto drawable = createDrawable(asset);
    drawable->replaceColour(juce::Colours::black, colour);
    return drawable;
}

juce::Image getImage(Asset asset, int scale)
{
    // JUCE stores its own images in this cache too. Their keys are addresses and hashes, which are much larger than our
    // keys. So two images never get the same key.
    const juce::int64 key = juce::int64{scale} * count + static_cast<int>(asset);
    auto image = juce::ImageCache::getFromHashCode(key);
    if (image.isNull())
    {
        image = render(makeDrawing(asset), static_cast<float>(scale));
        juce::ImageCache::addImageToCache(image, key);
    }
    return image;
}

} // namespace Sampler::Assets
