#include "Picture.h"

#include <juce_graphics/juce_graphics.h>

namespace piano
{
namespace
{

using juce::Colour;
using juce::ColourGradient;
using juce::Graphics;
using juce::Path;
using Point = juce::Point<float>;
using Box = juce::Rectangle<float>;

constexpr int width = 216, height = 366;
/// The picture is drawn larger by this factor and then scaled down. Otherwise, thin lines such as the strings would
/// look uneven.
constexpr int oversampling = 4;

// The edges of the piano's case, and the position of the dampers.
constexpr float left = 26, right = 190, tail = 28, front = 284, dampers = 222;
const Box keyboard(left + 8, 255, right - left - 16, 25);

const Colour lacquer(0xff08080a), gold(0xffe2b659), darkGold(0xff8f6420), felt(0xffa3202a);

ColourGradient fade(Colour first, Point from, Colour second, Point to)
{
    return {first, from, second, to, false};
}

/// Returns the outline of the case, moved inwards by `inset`.
Path makeWing(float inset, float bottom)
{
    Path wing;
    wing.startNewSubPath(left + inset, bottom);
    wing.lineTo(left + inset, 68);
    wing.cubicTo(left + inset, 42 + inset * 0.5f, 44 + inset * 0.5f, tail + inset, 70, tail + inset);
    wing.cubicTo(100 - inset * 0.5f, tail + inset, 114 - inset, 48 + inset * 0.4f, 119 - inset, 82 + inset * 0.2f);
    wing.cubicTo(124 - inset, 116 + inset * 0.3f, 132 - inset * 0.8f, 146 + inset * 0.7f, 160 - inset * 0.4f,
                 160 + inset);
    wing.cubicTo(180 - inset * 0.6f, 170 + inset * 0.8f, right - inset, 180 + inset * 0.5f, right - inset, 204);
    wing.lineTo(right - inset, bottom);
    wing.closeSubPath();
    return wing.createPathWithRoundedCorners(3);
}

void drawStage(Graphics& g)
{
    ColourGradient light(Colour(0xff7a4a2c), {128, 130}, Colour(0xff0e0b0e), {128, 385}, true);
    light.addColour(0.45, Colour(0xff3a2220));
    g.setGradientFill(light);
    g.fillAll();
}

/// Draws a soft shadow, and a black surface with a bright edge.
void drawLacquered(Graphics& g, const Path& shape)
{
    g.setColour(juce::Colours::black.withAlpha(0.045f));
    for (float spread = 1; spread < 26; spread += 1.5f)
        g.strokePath(shape, juce::PathStrokeType(spread, juce::PathStrokeType::curved),
                     juce::AffineTransform::translation(-1, 5));

    const auto box = shape.getBounds();
    g.setGradientFill(fade(Colour(0xff2b2a30), box.getTopRight(), lacquer, box.getBottomLeft()));
    g.fillPath(shape);
    g.setGradientFill(fade(Colour(0xb0ffe6c4), box.getTopRight(), Colour(0x28ffffff), box.getBottomLeft()));
    g.strokePath(shape, juce::PathStrokeType(0.8f));
}

/// Draws evenly spaced strings, which lead from the edge `near` to the edge `far`.
void drawStrings(Graphics& g, int count, juce::Line<float> near, juce::Line<float> far, float thickness)
{
    for (int string = 0; string < count; ++string)
    {
        const float place = static_cast<float>(string) / static_cast<float>(count - 1);
        g.drawLine({near.getPointAlongLineProportionally(place), far.getPointAlongLineProportionally(place)},
                   thickness);
    }
}

void drawSoundboardAndStrings(Graphics& g)
{
    g.setGradientFill(fade(Colour(0xffb9803f), {110, 60}, Colour(0xff573114), {60, 240}));
    g.fillAll();
    g.setColour(Colour(0xa0fff3dc));
    drawStrings(g, 46, {74, 240, 182, 240}, {30, 30, 178, 30}, 0.4f);
    g.setColour(Colour(0x90281004));
    drawStrings(g, 15, {35.6f, 240, 69.6f, 240}, {64.6f, 36, 104.6f, 36}, 1.3f);
    g.setColour(Colour(0xfff09a5a));
    drawStrings(g, 15, {35, 240, 69, 240}, {64, 36, 104, 36}, 0.8f);
}

/// Returns the shape of the cast-iron frame, which has round holes along its curved side.
Path makeFrame()
{
    Path opening;
    opening.startNewSubPath(37, 229);
    opening.lineTo(37, 84);
    opening.cubicTo(37, 58, 52, 47, 70, 47);
    opening.cubicTo(90, 47, 95, 66, 97, 92);
    opening.cubicTo(100, 140, 116, 176, 148, 189);
    opening.cubicTo(164, 196, 177, 199, 178, 212);
    opening.lineTo(178, 229);
    opening.closeSubPath();

    Path frame = makeWing(4, 250);
    frame.addPath(opening);
    for (const auto& [centre, radius] : {std::pair(Point(107.5f, 102), 3.6f),
                                         {{112, 123}, 4.6f},
                                         {{120.5f, 144}, 5.4f},
                                         {{134.5f, 162.5f}, 5.8f},
                                         {{152.5f, 176}, 5.2f},
                                         {{169.5f, 186}, 4.0f}})
        frame.addEllipse(Box(2 * radius, 2 * radius).withCentre(centre));
    frame.setUsingNonZeroWinding(false);
    return frame;
}

void drawCastIron(Graphics& g, const Path& shape)
{
    g.setColour(Colour(0x80180a00));
    g.fillPath(shape, juce::AffineTransform::translation(-0.9f, 1.3f));
    auto metal = fade(gold.brighter(0.25f), {150, 90}, darkGold, {10, 270});
    metal.addColour(0.4, gold);
    g.setGradientFill(metal);
    g.fillPath(shape);
}

void drawFrame(Graphics& g)
{
    Path struts;
    for (const juce::Line<float> strut :
         {juce::Line<float>(73, 232, 101, 90), {112, 232, 108, 140}, {147, 232, 143, 184}})
        struts.addLineSegment(strut, 3.4f);
    drawCastIron(g, struts);
    drawCastIron(g, makeFrame());

    g.setColour(Colour(0xff3a2a12));
    for (int pin = 0; pin < 66; ++pin)
        g.fillEllipse(38 + 2.14f * static_cast<float>(pin), 232.5f + 2.6f * static_cast<float>(pin % 3), 1.3f, 1.3f);
}

void drawDampers(Graphics& g)
{
    g.setColour(lacquer);
    for (float x = 39; x < 144; x += 2.7f)
    {
        const float length = 10 - x / 26;
        g.fillRoundedRectangle(x, dampers - length, 2.1f, length, 0.6f);
    }
}

void drawKeys(Graphics& g)
{
    // A real piano has more keys, but they would be too narrow in the small picture.
    constexpr int whiteKeys = 29;
    const float keyWidth = keyboard.getWidth() / whiteKeys;
    const auto getKey = [&](int key)
    { return keyboard.withWidth(keyWidth).translated(keyWidth * static_cast<float>(key), 0); };

    g.setGradientFill(fade(Colour(0xffcfc6b4), keyboard.getTopLeft(), Colour(0xfffffbf0), {keyboard.getX(), 268}));
    for (int key = 0; key < whiteKeys; ++key)
        g.fillRoundedRectangle(getKey(key).reduced(0.25f, 0), 0.7f);

    g.setColour(lacquer);
    for (int key = 0; key + 1 < whiteKeys; ++key)
        if (key % 7 != 2 && key % 7 != 6)
            g.fillRoundedRectangle(getKey(key).translated(keyWidth / 2, 0).reduced(1, 0).withHeight(15.5f), 0.5f);

    g.setColour(felt);
    g.fillRect(keyboard.withHeight(1.4f).translated(0, -0.7f));
}

void drawBench(Graphics& g)
{
    const Box seat(68, 302, 80, 34);
    Path shape;
    shape.addRoundedRectangle(seat, 5);
    drawLacquered(g, shape);

    g.setGradientFill(fade(felt.darker(0.3f), seat.getTopRight(), felt.darker(2.2f), seat.getBottomLeft()));
    g.fillRoundedRectangle(seat.reduced(2.5f), 3.5f);
    g.setColour(Colour(0x90100000));
    for (const float y : {0.33f, 0.67f})
        for (const float x : {0.2f, 0.4f, 0.6f, 0.8f})
            g.fillEllipse(Box(2.2f, 2.2f).withCentre(seat.getRelativePoint(x, y)));
}

void drawPiano(Graphics& g)
{
    drawLacquered(g, makeWing(0, front));
    drawKeys(g);

    const Graphics::ScopedSaveState state(g);
    g.reduceClipRegion(makeWing(6, 243));
    drawSoundboardAndStrings(g);
    drawDampers(g);
    drawFrame(g);
}

} // namespace

std::string drawPicture()
{
    juce::Image image(juce::Image::RGB, width * oversampling, height * oversampling, true);
    {
        Graphics g(image);
        g.addTransform(juce::AffineTransform::scale(oversampling));
        drawStage(g);
        drawBench(g);
        drawPiano(g);
    }
    // Halve the size repeatedly, because JUCE only takes neighbouring pixels into account when it scales an image.
    while (image.getWidth() > width)
        image = image.rescaled(image.getWidth() / 2, image.getHeight() / 2, Graphics::highResamplingQuality);

    juce::MemoryOutputStream bytes;
    if (!juce::PNGImageFormat().writeImageToStream(image, bytes))
        throw std::runtime_error("The picture couldn't be encoded.");
    return {static_cast<const char*>(bytes.getData()), bytes.getDataSize()};
}

} // namespace piano
