/*
 * Shows a row of zone sliders that divide the axis from 0 to 127, and highlights the zones that
 * held notes fall into. setArticulationInfo() builds the zones in order of their starts, and
 * moveBoundaryAfter() then joins the neighbours. The same function runs when the value of a zone's
 * slider changes. The note functions record a value per note in `noteValues` and set highlight
 * flags from it. The colours follow later, when the timer calls recolourZones().
 */
#include "QvFrontend/Performance/PolyMap/QvPolyMapView.h"

#include "QvFrontend/Performance/PolyMap/ZoneLayout.h"

namespace Sampler
{
namespace
{

constexpr int recolourMilliseconds = 50;
/// The limit for setCenterPieceSize(). Above this limit, it would take too long to draw the poly-map circle.
constexpr int largestCenterPieceSize = 2000;

// The slider still covers the whole axis; `from` and `to` only choose the arc on which it is
// drawn. For 12 and 42, the values 0 to 127 are squeezed between about 4.16 and 5.40 radians.
void setUpSlider(juce::Slider& slider, const char* name, juce::LookAndFeel& look, juce::Colour fill, int from, int to)
{
    slider.setName(name);
    slider.setRange(0, polyMapAxisEnd, 1);
    slider.setRotaryParameters(getPolyMapAngle(from), getPolyMapAngle(to), true);
    slider.setLookAndFeel(&look);
    slider.setColour(juce::Slider::rotarySliderFillColourId, fill);
}

juce::Rectangle<int> getLineBetween(const juce::Component& left, const juce::Component& right)
{
    return {left.getRight(), left.getBounds().getCentreY(), right.getX() - left.getRight(), 1};
}

} // namespace

QvPolyMapView::QvPolyMapView(const juce::String& name)
    : Component(name),
      crossfadeButton("Crossfade Button", "XFade"),
      velocityButton("Velocity Button", "Velocity"),
      ccButton("CC Button", "CC"),
      speedButton("Speed Button", "Speed"),
      intervalButton("Interval Button", "Interval"),
      leftLine(QvLookAndFeel::getQvColour(QvColours::text)),
      rightLine(QvLookAndFeel::getQvColour(QvColours::text))
{
    setUpSlider(visualizer, "Visualizer", visualizerLook, juce::Colour(0x8f303030), 0, polyMapAxisEnd);
    setUpSlider(dynamicsSlider, "Dynamics", dynamicsLook, QvLookAndFeel::getQvColour(QvColours::widget), 12, 42);

    crossfadeButton.setLookAndFeel(&crossfadeLook);
    crossfadeButton.setColour(juce::TextButton::buttonColourId, QvLookAndFeel::getQvColour(QvColours::text));
    crossfadeButton.setColour(juce::TextButton::buttonOnColourId, QvLookAndFeel::getQvColour(QvColours::light));
    crossfadeButton.setColour(juce::TextButton::textColourOffId, juce::Colours::black);
    crossfadeButton.setColour(juce::TextButton::textColourOnId, juce::Colours::black);
    for (auto* button : {&crossfadeButton, &ccButton, &speedButton, &intervalButton})
        button->setToggleState(false, juce::dontSendNotification);

    for (auto* child : std::initializer_list<Component*>{&dynamicsSlider, &leftLine, &rightLine, &ccButton,
                                                         &crossfadeButton, &velocityButton, &visualizer})
        addAndMakeVisible(child);
    addChildComponent(speedButton);
    addChildComponent(intervalButton);
    setSize(1000, 730);
}

// Starts of 64, 0 and 100 first give the spans 0–63, 64–99 and 100–127. Moving the boundaries then
// makes neighbours share a value: 0–64, 64–100 and 100–127.
void QvPolyMapView::setArticulationInfo(juce::Array<PolyMapZoneInfo> infos)
{
    infos.removeIf([](const auto& info) { return info.value > polyMapAxisEnd; });
    for (auto& info : infos)
        info.value = std::max(info.value, 0);
    std::ranges::stable_sort(infos, {}, &PolyMapZoneInfo::value);

    zones.clear();
    for (int index = 0; index < infos.size(); ++index)
        addZone(infos[index], index + 1 < infos.size() ? infos[index + 1].value - 1 : polyMapAxisEnd);
    // This needs the complete row, because a zone without a successor is treated as the last one
    // and its boundary isn't reported.
    for (int index = 0; index < zones.size(); ++index)
        moveBoundaryAfter(index);

    // The new zones were added in front of the visualizer. They also have no bounds yet, so
    // resized() must run although the size of the view hasn't changed.
    visualizer.toFront(false);
    recolourZones();
    resized();
}

void QvPolyMapView::addZone(const PolyMapZoneInfo& info, int lastValue)
{
    const int index = zones.size();
    auto& zone = *zones.add(std::make_unique<CustomSlider>());
    zone.setName(info.title);
    zone.setSpan(info.value, lastValue);
    zone.setValue(lastValue, juce::dontSendNotification);
    zone.setLookAndFeel(&zoneLook);
    // The index stays correct because zones are only appended, or all cleared together.
    zone.onValueChange = [this, index] { moveBoundaryAfter(index); };
    addAndMakeVisible(zone);
}

juce::Array<QvPolyMapView::PolyMapZoneInfo> QvPolyMapView::getArticulationInfo() const
{
    juce::Array<PolyMapZoneInfo> infos;
    for (const auto* zone : zones)
        infos.add({zone->getName(), zone->getFrom()});
    return infos;
}

/// Moves the boundary between this zone and the next one to the value of the zone's slider. If the next zone would
/// become too small, resets the slider instead.
///
/// Also adapts the slider's range, which always ends one step after the value. So the user can enlarge the zone step by
/// step.
void QvPolyMapView::moveBoundaryAfter(int zoneIndex)
{
    auto& zone = *zones[zoneIndex];
    // Past the end of the array this is null, which marks the last zone. Its end is fixed, so its
    // slider jumps back.
    auto* next = zones[zoneIndex + 1];
    if (next == nullptr)
        return zone.setValue(zone.getTo(), juce::dontSendNotification);

    const int nextFrom = static_cast<int>(zone.getValue()) + 1;
    if (nextFrom > polyMapAxisEnd)
        return zone.setValue(polyMapAxisEnd - 1, juce::dontSendNotification);

    // Keeps the next zone at least two steps wide. If that zone ends at 127, its start can be 125
    // at most.
    if (nextFrom < next->getTo() - 1)
    {
        // Both spans contain `nextFrom`: with the slider at 63, this zone ends at 64 and the next
        // one starts at 64.
        zone.setSpan(zone.getFrom(), nextFrom);
        next->setSpan(nextFrom, next->getTo());
    }
    else
        zone.setValue(next->getFrom() - 1, juce::sendNotificationAsync);

    // The boundary is reported as the start of the next zone, so 64 becomes about 0.504. The
    // checker ends the calls if a listener deletes this view.
    const auto normalised = static_cast<float>(nextFrom / static_cast<double>(polyMapAxisEnd));
    listeners.callChecked(BailOutChecker(this),
                          [&](auto& listener) { listener.onPolyMapZoneFromValueChanged(zoneIndex + 1, normalised); });
}

void QvPolyMapView::setInstrumentColour(juce::Colour colour)
{
    instrumentColour = colour;
    recolourZones();
}

void QvPolyMapView::recolourZones()
{
    stopTimer();
    const auto count = static_cast<float>(zones.size());
    // With four zones, the first one is brightened by 0.375 and has an alpha of 0.25, while the
    // last one has the plain instrument colour at full alpha. Without zones the loop doesn't run,
    // so there is no division by zero.
    for (float place = 1; auto* zone : zones)
    {
        const auto colour = instrumentColour.brighter(0.5f * (count - place) / count).withAlpha(place / count);
        zone->setColour(juce::Slider::rotarySliderFillColourId, zone->isHighlighted ? colour.brighter(0.7f) : colour);
        ++place;
    }
}

void QvPolyMapView::highlightCircle(int index, bool isHighlighted)
{
    if (auto* zone = zones[index])
        zone->isHighlighted = isHighlighted;
    // A running timer isn't restarted, so a steady stream of changes can't put off the
    // recolouring.
    if (!isTimerRunning())
        startTimer(recolourMilliseconds);
}

void QvPolyMapView::setMode(Mode newMode)
{
    mode = newMode;
    visualizer.setVisible(mode == Mode::controller);
}

// In controller mode, the visualizer is read once, when the note starts. Moving it later doesn't
// change the recorded value.
void QvPolyMapView::setNoteOnVelocity(int note, int velocity)
{
    noteValues[note] = mode == Mode::velocity ? velocity : static_cast<int>(visualizer.getValue());
    highlightOnBehalfOfVelocity();
}

void QvPolyMapView::setNoteOff(int note)
{
    noteValues.erase(note);
    updateZoneHighlights();
}

void QvPolyMapView::releaseAllNotes()
{
    noteValues.clear();
    updateZoneHighlights();
}

// Clears all flags, then sets those of the remaining notes again. The colours aren't touched in
// between, so a zone that stays highlighted doesn't flicker.
void QvPolyMapView::updateZoneHighlights()
{
    for (int index = 0; index < zones.size(); ++index)
        highlightCircle(index, false);
    highlightOnBehalfOfVelocity();
}

void QvPolyMapView::highlightOnBehalfOfVelocity()
{
    for (int index = 0; index < zones.size(); ++index)
    {
        const auto& zone = *zones[index];
        // Neighbours share a boundary value, so the end is exclusive: with 0–64 and 64–127, the
        // value 64 highlights the second zone alone. At the end of the axis the limit is 128, so
        // that 127 is included.
        const int limit = zone.getTo() < polyMapAxisEnd ? zone.getTo() : polyMapAxisEnd + 1;
        for (const auto& [note, value] : noteValues)
            if (zone.getFrom() <= value && value < limit)
                highlightCircle(index, true);
    }
}

void QvPolyMapView::setCenterPieceSize(int size)
{
    centerPieceSize = std::clamp(size, 0, largestCenterPieceSize);
}

void QvPolyMapView::resized()
{
    // For 1000 by 730 pixels and a centre piece size of 525, this is about 958. The zones then get
    // a side of 766 and the visualizer one of 252.
    const float size =
        static_cast<float>(centerPieceSize) * static_cast<float>(std::min(getWidth(), getHeight())) / 400;
    const auto square = [&](float factor)
    {
        const auto side = static_cast<int>(size * factor);
        return juce::Rectangle(side, side).withCentre(getLocalBounds().getCentre());
    };
    for (auto* zone : zones)
        zone->setBounds(square(0.8f));
    if (!zones.isEmpty())
        visualizer.setBounds(square(0.264f));
    if (size > 0)
        dynamicsSlider.setBounds(square(1));
    layOutButtons(size);
}

void QvPolyMapView::layOutButtons(float circleSize)
{
    // The other buttons and the lines derive their positions from the crossfade button, so the
    // order matters. A height of 730 and a circle size of 958 give 191 + 365 + 50 = 606.
    const int middle = static_cast<int>(circleSize * 0.2f) + getHeight() / 2 + 50;
    crossfadeButton.setBounds(juce::Rectangle(60, 19).withCentre({getWidth() / 2 - 120, middle}));
    velocityButton.setBounds(crossfadeButton.getRight() + 50, crossfadeButton.getY(), 70, 20);
    ccButton.setBounds(velocityButton.getRight() + 10, velocityButton.getY(), 70, 20);
    leftLine.setBounds(getLineBetween(crossfadeButton, velocityButton));
    rightLine.setBounds(getLineBetween(velocityButton, ccButton));
}

} // namespace Sampler
