// The functions of QvLookAndFeel that draw JUCE's widgets and calculate their sizes.

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{
namespace
{

// getTooltipBounds() and drawTooltip() both call this, so the size of the window and the drawn
// text have the same line breaks. A change to the font or to the widths therefore affects both in
// step.
juce::TextLayout layOutTooltip(const juce::String& text)
{
    juce::AttributedString string;
    string.setJustification(juce::Justification::centred);
    string.append(text, QvLookAndFeel::getQvFont(QvFont::tiny), juce::Colours::black);

    // Look for the narrowest layout that doesn't need more lines than the widest one. Then all lines have a similar
    // length. JUCE's own balancing sometimes leaves a single word on the last line.
    constexpr int widest = 400, step = 10;
    juce::TextLayout layout;
    layout.createLayout(string, widest);
    // Tries the widths from 390 down to 210. If a text needs two lines at 400 and still at 260,
    // but three at 250, the layout for 260 is kept. A text that fits on one line skips the loop.
    for (int width = widest - step; width > widest / 2 && layout.getNumLines() > 1; width -= step)
    {
        juce::TextLayout narrower;
        narrower.createLayout(string, static_cast<float>(width));
        if (narrower.getNumLines() > layout.getNumLines())
            break;
        layout = std::move(narrower);
    }
    return layout;
}

} // namespace

void QvLookAndFeel::shadowFrame(juce::Graphics& graphics, const juce::Colour& colour, juce::Rectangle<int> area,
                                int shadowWidth, int dx, int dy)
{
    // The offset moves the filled area as well as the shadow around it. With a width of 0 or less,
    // only the filled area is drawn.
    const auto core = area.translated(dx, dy).toFloat();
    graphics.setColour(colour);
    graphics.fillRect(core);
    if (shadowWidth <= 0)
        return;

    // Draw the four sides and the four corners of the shadow. Each of them fades out towards the outside.
    const auto width = static_cast<float>(shadowWidth);
    // Returns the extent of a piece along one axis: before the area (-1), after it (1) or
    // alongside it (0). For an area from 10 to 50 and a width of 6, these are 4 to 10, 50 to 56,
    // and 10 to 50.
    const auto piece = [width](int side, float start, float end)
    {
        return side < 0   ? juce::Range(start - width, start)
               : side > 0 ? juce::Range(end, end + width)
                          : juce::Range(start, end);
    };
    for (const int across : {-1, 0, 1})
        for (const int down : {-1, 0, 1})
        {
            // The middle has been filled already. A second fill would make a translucent colour
            // denser there than at the edge where the shadow begins.
            if (across == 0 && down == 0)
                continue;
            const bool isCorner = across != 0 && down != 0;
            // The gradient begins with the full colour at the edge of the area, or at its corner,
            // so that no seam shows between the area and the shadow.
            const juce::Point from(across > 0 ? core.getRight() : core.getX(),
                                   down > 0 ? core.getBottom() : core.getY());
            // The corners use a radial gradient, whose radius is the distance between the two
            // points. On the diagonal, 5/7 of the width per axis gives nearly the full width: for
            // 7 pixels, the point (5, 5) is about 7.07 away. So corners and sides fade out at the
            // same distance.
            const auto reach = juce::Point(across, down).toFloat() * (isCorner ? width * 5 / 7 : width);
            graphics.setGradientFill({colour, from, juce::Colours::transparentBlack, from + reach, isCorner});

            const auto x = piece(across, core.getX(), core.getRight());
            const auto y = piece(down, core.getY(), core.getBottom());
            graphics.fillRect(x.getStart(), y.getStart(), x.getLength(), y.getLength());
        }
}

void QvLookAndFeel::drawButtonBackground(juce::Graphics& graphics, juce::Button& button, const juce::Colour& colour,
                                         bool, bool)
{
    constexpr int corner = 2;
    const auto bounds = button.getLocalBounds();
    // The buttons of an alert need a frame, because otherwise they look like a part of the message.
    if (const auto* alert = dynamic_cast<const juce::AlertWindow*>(button.getParentComponent()))
    {
        // Half a pixel inwards, a line of 1 pixel lies completely inside the button and isn't cut
        // off.
        const auto frame = bounds.toFloat().reduced(0.5f);
        graphics.setColour(alert->findColour(juce::AlertWindow::textColourId));
        return graphics.drawRoundedRectangle(frame, frame.getHeight() / 2, 1);
    }

    graphics.setColour(colour);
    graphics.fillRoundedRectangle(bounds.toFloat(), corner);

    // All four corners have been rounded above. On a side where the button touches its neighbour,
    // a strip as wide as the corner radius makes them square again, so that the two join without
    // notches.
    if (button.isConnectedOnBottom())
        graphics.fillRect(bounds.withTop(bounds.getBottom() - corner));
    if (button.isConnectedOnTop())
        graphics.fillRect(bounds.withHeight(corner));
    if (button.isConnectedOnLeft())
        graphics.fillRect(bounds.withWidth(corner));
    if (button.isConnectedOnRight())
        graphics.fillRect(bounds.withLeft(bounds.getRight() - corner));
}

void QvLookAndFeel::drawButtonText(juce::Graphics& graphics, juce::TextButton& button, bool, bool)
{
    // A disabled button keeps its colour, but at half the opacity.
    drawCentredButtonText(graphics, button,
                          getButtonTextColour(button).withMultipliedAlpha(button.isEnabled() ? 1.0f : 0.5f));
}

// Expects the button to be a direct child of the alert. Elsewhere, the colour depends on whether
// the button is toggled on.
juce::Colour QvLookAndFeel::getButtonTextColour(const juce::TextButton& button)
{
    // The usual text colour of buttons is light, so the text would be invisible on the light background of an alert.
    if (const auto* alert = dynamic_cast<const juce::AlertWindow*>(button.getParentComponent()))
        return alert->findColour(juce::AlertWindow::textColourId);
    return button.findColour(button.getToggleState() ? juce::TextButton::textColourOnId
                                                     : juce::TextButton::textColourOffId);
}

void QvLookAndFeel::drawCentredButtonText(juce::Graphics& graphics, juce::TextButton& button, juce::Colour colour)
{
    graphics.setFont(getTextButtonFont(button, button.getHeight()));
    graphics.setColour(colour);
    // Moves the text down by 1 pixel without changing the height of its area. A long text may wrap
    // onto a second line, and then it is squeezed.
    graphics.drawFittedText(button.getButtonText(), button.getLocalBounds().withY(1), juce::Justification::centred, 2);
}

juce::Button* QvLookAndFeel::createSliderButton(juce::Slider& slider, bool isIncrement)
{
    const auto arrow = Assets::createDrawable(isIncrement ? Asset::triangle_arrow_up : Asset::triangle_arrow_down,
                                              slider.findColour(juce::Slider::backgroundColourId));
    auto button = std::make_unique<juce::DrawableButton>(isIncrement ? "Increase" : "Decrease",
                                                         juce::DrawableButton::ImageFitted);
    // For a slider 20 pixels high, the upward arrow measures 20 by 20. The downward arrow measures
    // 10 by 10, and its button is made 10 wide and 20 high.
    const int side = isIncrement ? slider.getHeight() : slider.getHeight() / 2;
    arrow->setSize(side, side);
    // The button keeps its own copy of the image, so the arrow may be destroyed when this function
    // ends.
    button->setImages(arrow.get());
    if (!isIncrement)
        button->setSize(side, slider.getHeight());
    // The caller takes ownership of the button.
    return button.release();
}

void QvLookAndFeel::drawProgressBar(juce::Graphics& graphics, juce::ProgressBar& bar, int, int height, double progress,
                                    const juce::String&)
{
    // The bar is at most 6 pixels high and stays at the top of the component, even if there is
    // more room.
    const auto track = juce::Rectangle(bar.getWidth(), std::clamp(height, 0, 6)).toFloat();
    const float corner = track.getHeight() / 2;
    juce::Path shape;
    shape.addRoundedRectangle(track, corner);
    graphics.setColour(bar.findColour(juce::ProgressBar::backgroundColourId));
    graphics.fillPath(shape);

    // JUCE uses values outside 0 to 1 for progress of unknown length. In that case only the empty
    // track is shown.
    if (progress >= 0 && progress <= 1)
    {
        // Clip to the track, because a short filled part has smaller corners than the track. At 2%
        // of a bar 100 pixels wide, it is only 2 pixels wide and would stick out of the rounded
        // end.
        graphics.reduceClipRegion(shape);
        graphics.setColour(bar.findColour(juce::ProgressBar::foregroundColourId));
        graphics.fillRoundedRectangle(track.withWidth(track.getWidth() * static_cast<float>(progress)), corner);
    }
}

void QvLookAndFeel::drawTreeviewPlusMinusBox(juce::Graphics& graphics, const juce::Rectangle<float>& area, juce::Colour,
                                             bool isOpen, bool)
{
    // The triangle is 5 pixels in size, however large the area is. It points down for an open item
    // and to the right for a closed one.
    const auto box = area.withSizeKeepingCentre(5, 5);
    juce::Path triangle;
    if (isOpen)
        triangle.addTriangle(box.getTopLeft(), box.getTopRight(), {box.getCentreX(), box.getBottom()});
    else
        triangle.addTriangle(box.getTopLeft(), {box.getRight(), box.getCentreY()}, box.getBottomLeft());
    graphics.setColour(juce::Colour(0xffc9c9c9));
    graphics.fillPath(triangle);
}

void QvLookAndFeel::drawPopupMenuBackground(juce::Graphics& graphics, int, int)
{
    graphics.fillAll(findColour(juce::PopupMenu::backgroundColourId));
}

void QvLookAndFeel::drawPopupMenuSectionHeader(juce::Graphics& graphics, const juce::Rectangle<int>& area,
                                               const juce::String& name)
{
    graphics.setFont(getPopupMenuFont());
    graphics.setColour(findColour(juce::PopupMenu::headerTextColourId));
    // The text sits at the bottom of the upper four fifths. In a header of 25 pixels, the lowest 5
    // stay empty as a gap to the first item.
    graphics.drawFittedText(name, area.withTrimmedLeft(12).withTrimmedRight(4).withHeight(area.getHeight() * 4 / 5),
                            juce::Justification::bottomLeft, 1);
}

int QvLookAndFeel::getPopupMenuBorderSize()
{
    return 0;
}

juce::Rectangle<int> QvLookAndFeel::getTooltipBounds(const juce::String& text, juce::Point<int> screenPosition,
                                                     juce::Rectangle<int> parentArea)
{
    const auto layout = layOutTooltip(text);
    // Leaves 7 pixels at the left and right of the text, and 3 above and below. drawTooltip()
    // draws the centred text into the full window, so the margins come from these numbers alone.
    const int width = static_cast<int>(layout.getWidth()) + 14;
    const int height = static_cast<int>(layout.getHeight()) + 6;

    // Open the tooltip towards the middle of the screen, because there is more room.
    const juce::Point offset(screenPosition.x > parentArea.getCentreX() ? -(width + 12) : 24,
                             screenPosition.y > parentArea.getCentreY() ? -(height + 6) : 6);
    return juce::Rectangle(width, height).withPosition(screenPosition + offset).constrainedWithin(parentArea);
}

void QvLookAndFeel::drawTooltip(juce::Graphics& graphics, const juce::String& text, int width, int height)
{
    constexpr float corner = 5;
    const auto bounds = juce::Rectangle(width, height).toFloat();
    graphics.setColour(findColour(juce::TooltipWindow::backgroundColourId));
    graphics.fillRoundedRectangle(bounds, corner);
    graphics.setColour(findColour(juce::TooltipWindow::outlineColourId));
    graphics.drawRoundedRectangle(bounds.reduced(0.5f), corner, 1);
    // Only the text is passed in, so the layout is calculated again. It matches the window, whose
    // size came from the same function.
    layOutTooltip(text).draw(graphics, bounds);
}

void QvLookAndFeel::drawCornerResizer(juce::Graphics& graphics, int width, int height, bool, bool)
{
    const auto size = juce::Point(width, height).toFloat();
    graphics.setColour(getQvColour(QvColours::window));
    // Draws four parallel diagonals that get shorter towards the bottom right corner. At 20 by 20
    // pixels, the second runs from (6, 21) to (21, 6) with a thickness of 1.5. The ends lie 1
    // pixel outside, so that the edge cuts them off cleanly.
    for (const float start : {0.0f, 0.3f, 0.6f, 0.9f})
        graphics.drawLine(size.x * start, size.y + 1, size.x + 1, size.y * start, 0.075f * std::min(size.x, size.y));
}

void QvLookAndFeel::drawResizableFrame(juce::Graphics& graphics, int width, int height,
                                       const juce::BorderSize<int>& border)
{
    if (border.isEmpty())
        return;
    const auto inside = border.subtractedFrom(juce::Rectangle(width, height));
    // Restores the clip region on return. Otherwise, later drawing with the same context would
    // leave out the inside.
    const juce::Graphics::ScopedSaveState state(graphics);
    graphics.excludeClipRegion(inside);
    graphics.setColour(juce::Colour(0x19000000));
    // The outline runs just around the content, and the excluded region keeps its rounded corners
    // from covering the content.
    graphics.drawRoundedRectangle(inside.expanded(1).toFloat(), 4, 1);
}

void QvLookAndFeel::fillResizableWindowBackground(juce::Graphics& graphics, int width, int height,
                                                  const juce::BorderSize<int>& border, juce::ResizableWindow&)
{
    if (border.isEmpty())
        return;
    const juce::Rectangle bounds(width, height);
    const juce::Graphics::ScopedSaveState state(graphics);
    // Only a ring along the edge is painted, and it reaches 2 pixels under the content. With a
    // border of 4 pixels, the ring is 6 wide. The area further inside isn't filled here, so the
    // content has to paint it.
    graphics.excludeClipRegion(border.subtractedFrom(bounds).reduced(2));
    graphics.setColour(getQvColour(QvColours::window));
    graphics.fillRoundedRectangle(bounds.toFloat(), 6);
}

// Deliberately empty, so that JUCE's panel and arrow don't appear. The content of a call-out box
// has to draw its own background.
void QvLookAndFeel::drawCallOutBoxBackground(juce::CallOutBox&, juce::Graphics&, const juce::Path&, juce::Image&) {}

} // namespace Sampler
