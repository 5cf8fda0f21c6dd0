#include "QvFrontend/ArticulationOptions/RoundRobin/QvRoundRobinControl.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

namespace
{

constexpr float twoPi = juce::MathConstants<float>::twoPi;
constexpr float innerShare = 0.75f;

} // namespace

void QvRoundRobinControl::setRRCount(std::size_t count)
{
    segments.resize(count);
    repaint();
}

void QvRoundRobinControl::set(std::size_t index, bool RRState::*flag, bool value)
{
    if (index < segments.size() && std::exchange(segments[index].*flag, value) != value)
        repaint();
}

juce::Rectangle<float> QvRoundRobinControl::getOuterCircleBounds() const
{
    const auto size = static_cast<float>(std::min(getWidth(), getHeight()));
    return getLocalBounds().toFloat().withSizeKeepingCentre(size, size);
}

void QvRoundRobinControl::paint(juce::Graphics& g)
{
    const auto circle = getOuterCircleBounds();
    const float gap = segments.size() > 1 ? twoPi / 135.0f : 0.0f;
    for (float index = 0.0f; const auto& [enabled, playing] : segments)
    {
        juce::Path segment;
        segment.addPieSegment(circle, index * getSegmentAngle(), (index + 1.0f) * getSegmentAngle() - gap, innerShare);
        g.setColour(juce::Colour(playing ? 0xff80eb80 : enabled ? 0xffebebeb : 0xff323232));
        g.fillPath(segment);
        ++index;
    }
    g.setColour(juce::Colour(0xfff3f3f3));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::normal).withHeight(circle.getHeight() / 4.0f));
    g.drawText("RR", circle, juce::Justification::centred);
}

void QvRoundRobinControl::mouseDown(const juce::MouseEvent& event)
{
    const auto circle = getOuterCircleBounds();
    const auto position = event.getPosition().toFloat();
    const float distance = position.getDistanceFrom(circle.getCentre()) / (circle.getWidth() / 2.0f);
    if (distance < innerShare || distance > 1.0f || segments.empty() || event.mods.isMiddleButtonDown())
        return;

    const float angle = circle.getCentre().getAngleToPoint(position);
    const auto index = static_cast<std::size_t>((angle < 0.0f ? angle + twoPi : angle) / getSegmentAngle());
    if (index < segments.size())
        notifyListeners(index, !segments[index].enabled);
}

void QvRoundRobinControl::notifyListeners(std::size_t index, bool newState)
{
    listeners.callChecked(BailOutChecker(this), [&](Listener& listener)
                          { runAndReport([&] { listener.onRoundRobinStateChanged(*this, index, newState); }); });
}

} // namespace Sampler
