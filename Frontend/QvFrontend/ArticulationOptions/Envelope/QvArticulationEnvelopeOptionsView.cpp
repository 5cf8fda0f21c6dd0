/*
 * Shows the envelope as a graph in which the user drags a slope handle and a time handle for each
 * stage. The handle values are the source of the picture: resized calculates the layout and places
 * the circles and captions from them, and paint draws the curves through the circles. Mouse events
 * of the circles arrive here, are converted to values by the layout, and go through `set`, which
 * updates the picture before it notifies the listeners.
 */
#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsView.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Values/TruncateToShow.h"

namespace Sampler
{

QvArticulationEnvelopeOptionsView::QvArticulationEnvelopeOptionsView() : OptionPage("EnvelopeOptions", Halves::none)
{
    for (auto* stage : {&attack, &release})
    {
        stage->caption.setQvFont(QvFont::small);
        stage->caption.setJustificationType(juce::Justification::centred);
        // Clicks pass through the caption, so it can't block a handle that it overlaps.
        stage->caption.setInterceptsMouseClicks(false, false);
        stage->slope.circle.addMouseListener(this, false);
        stage->time.circle.addMouseListener(this, false);
        addAllVisible({&stage->slope.circle, &stage->time.circle, &stage->caption});
    }
}

void QvArticulationEnvelopeOptionsView::setReleasesEnabled(bool enabled)
{
    // Only the title in the graph depends on this, so no handle has to move.
    releasesEnabled = enabled;
    repaint();
}

void QvArticulationEnvelopeOptionsView::set(Handle& handle, double value, bool notify)
{
    handle.value = value;
    // Place everything again, because a new time also moves the slope handle and the caption.
    resized();
    if (notify)
        listeners.callChecked(BailOutChecker(this),
                              [&](Listener& listener) { runAndReport([&] { (listener.*handle.onChange)(value); }); });
}

void QvArticulationEnvelopeOptionsView::resized()
{
    // Replace the layout first. Each stage finds its part through a member pointer, which stays
    // valid for the new layout.
    layout = {getWidth(), getHeight()};
    placeHandles(attack);
    placeHandles(release);
    repaint();
}

void QvArticulationEnvelopeOptionsView::placeHandles(Stage& stage)
{
    const auto& place = layout.*stage.place;
    const int wholeTime = truncateToShow(stage.time.value);
    // The release handle stands at the whole number of milliseconds that its caption shows, the
    // attack handle at the exact time. The stored value isn't changed.
    const double placedTime = &stage == &release ? wholeTime : stage.time.value;
    stage.time.circle.setCentrePosition(place.placeTime(placedTime));
    stage.slope.circle.setCentrePosition(place.placeSlope(placedTime, stage.slope.value));

    const auto text = juce::String(wholeTime) + "ms";
    // This moves the area down to the caption line and limits it to the width of the graph.
    auto area = getCurrentArea(stage).constrainedWithin(layout.captionBounds);
    const float width = std::max(area.getWidth(), std::ceil(stage.caption.getFont().getStringWidthFloat(text)));
    // If the text is wider than the stage, the release caption grows to the left and the attack
    // caption to the right. With an attack of 5 ms, the stage is only 5 pixels wide, and the
    // caption still begins at its left edge.
    area = &stage == &release ? area.withLeft(area.getRight() - width) : area.withWidth(width);
    stage.caption.setText(text, juce::dontSendNotification);
    // Move the text down a little, so that it doesn't touch the handle of the release time.
    stage.caption.setBounds(area.toNearestInt().translated(0, 4));
}

// Returns the coloured band of a stage, from its beginning to its time handle and down to the end
// of the caption line. The band of the release also reaches up to the title.
juce::Rectangle<float> QvArticulationEnvelopeOptionsView::getCurrentArea(const Stage& stage) const
{
    const auto area =
        (layout.*stage.place).area.withRight(stage.time.getCentre().x).withBottom(layout.captionBounds.getBottom());
    return &stage == &release ? area.withTop(layout.titleBounds.getY()) : area;
}

void QvArticulationEnvelopeOptionsView::paint(juce::Graphics& g)
{
    OptionPage::paint(g);
    juce::Path envelope;
    // The order of the curves matters. The attack ends at its time handle at the top, and the
    // first point of the release is the top left corner of its area, so the line between them
    // forms the flat part.
    envelope.startNewSubPath(layout.editorBounds.getBottomLeft());
    addCurve(envelope, attack);
    addCurve(envelope, release);

    const auto releaseArea = getCurrentArea(release);
    g.setColour(juce::Colour(0x44000000));
    g.fillPath(envelope);
    g.setColour(juce::Colour(0x44a47d4b));
    g.fillRect(releaseArea);
    g.setColour(juce::Colour(0x26ffffff));
    g.fillRect(getCurrentArea(attack));
    // Draw the outline last, so that the translucent bands don't tint it.
    g.setColour(juce::Colour(0xff716e6e));
    g.strokePath(envelope, juce::PathStrokeType(1.0f));

    if (releasesEnabled)
    {
        const auto title = layout.titleBounds;
        g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
        g.setFont(QvLookAndFeel::getFontOfPoints(11.0f));
        // The title is centred on the release band, so it moves when the release time changes.
        g.drawText("Rel. Sample", title.withCentre({releaseArea.getCentreX(), title.getCentreY()}).toNearestInt(),
                   juce::Justification::centred);
    }
}

/// Adds a curve that passes through the slope handle and ends at the time handle.
void QvArticulationEnvelopeOptionsView::addCurve(juce::Path& path, const Stage& stage) const
{
    const auto area = (layout.*stage.place).area.withRight(stage.time.getCentre().x);
    // A lower area would make the limits of the clamp below cross.
    if (area.getHeight() > 2.0f)
    {
        // Keep the height away from both edges, so that the exponent is finite and greater than 0.
        const float height = std::clamp(area.getBottom() - stage.slope.getCentre().y, 1.0f, area.getHeight() - 1.0f);
        // The slope handle is halfway, where the share is 0.5. This exponent makes 0.5^exponent
        // equal to the height of the handle relative to the area. A handle at half the height
        // gives 1, a straight line; at a quarter, it gives 2, a curve that sags.
        const float exponent = -std::log2(height / area.getHeight());
        for (float x = 0.0f; x + 1.0f < area.getWidth(); ++x)
        {
            // The share rises from 0 in the attack and falls from 1 in the release.
            const float share = &stage == &release ? 1.0f - x / area.getWidth() : x / area.getWidth();
            path.lineTo(area.getX() + x, area.getBottom() - std::pow(share, exponent) * area.getHeight());
        }
    }
    // The loop stops before the right edge, so this point makes the curve end exactly at the
    // handle.
    path.lineTo(stage.time.getCentre());
}

auto QvArticulationEnvelopeOptionsView::findHandle(const juce::Component* component) -> Handle*
{
    for (auto* handle : {&attack.slope, &attack.time, &release.slope, &release.time})
        if (component == &handle->circle)
            return handle;
    return nullptr;
}

void QvArticulationEnvelopeOptionsView::mouseDown(const juce::MouseEvent& event)
{
    auto* handle = findHandle(event.eventComponent);
    // Clicks on the page itself also arrive here, and they belong to no handle.
    if (handle == nullptr)
        return;
    handle->circle.setPressed(true);
    // A click with the command key, which is Ctrl outside macOS, resets the handle. Listeners are
    // notified as after a drag.
    if (event.mods.isCommandDown())
        set(*handle, handle->resetValue, true);
}

void QvArticulationEnvelopeOptionsView::mouseDrag(const juce::MouseEvent& event)
{
    // The circle moves during the drag, so use the position relative to the page.
    const auto position = event.getEventRelativeTo(this).getPosition();
    for (auto* stage : {&attack, &release})
    {
        const auto& place = layout.*stage->place;
        if (event.eventComponent == &stage->time.circle)
            return set(stage->time, place.getTimeAt(position.x), true);
        // In a graph without space for a slope line, `slope` is empty and dragging the slope
        // handle does nothing.
        if (const auto slope = place.getSlopeAt(position.y); slope && event.eventComponent == &stage->slope.circle)
            return set(stage->slope, *slope, true);
    }
}

void QvArticulationEnvelopeOptionsView::mouseUp(const juce::MouseEvent& event)
{
    if (auto* handle = findHandle(event.eventComponent))
        handle->circle.setPressed(false);
}

} // namespace Sampler
