/*
 * Calculates where the envelope graph and its handles are, and converts mouse positions back to
 * values. EnvelopeLayout divides the page into the areas of the attack and the release and gives
 * each a time track. The EnvelopeStage methods then use a power curve for times and a straight
 * line for slopes.
 */
#include "QvFrontend/ArticulationOptions/Envelope/EnvelopeLayout.h"

#include "QvFrontend/Toolkit/Values/TruncateToShow.h"

namespace Sampler
{

namespace
{

constexpr double shortestTime = 5.0;
constexpr float trackInset = 5.0f;

int toPixel(double coordinate)
{
    return truncateToShow(coordinate, 10000);
}

juce::Line<float> makeTimeTrack(juce::Rectangle<float> area, float y)
{
    // Limit the inset to the width, so that the track of a very narrow area doesn't run backwards.
    return {area.getX() + std::min(trackInset, area.getWidth()), y, area.getRight(), y};
}

} // namespace

juce::Point<int> EnvelopeStage::placeTime(double time) const
{
    const double length = timeTrack.getLength();
    // The exponent maps `timeSpan` to the full track length. In a track of 155 pixels with a span
    // of 14995 ms, 1000 ms gives 995^0.5245, about 37 pixels. NaN fails the comparison and lands
    // at the start, like times up to 5 ms.
    const double offset = time > shortestTime && length >= 2.0
                              ? std::pow(time - shortestTime, std::log(length) / std::log(timeSpan))
                              : 0.0;
    // Add a tiny offset. Otherwise a rounding error could place the longest time one pixel before the end of the track.
    return {toPixel(timeTrack.getStartX() + offset + 1e-4), toPixel(timeTrack.getStartY())};
}

double EnvelopeStage::getTimeAt(int x) const
{
    // The mouse has whole pixel positions. With the length rounded down, the last whole pixel
    // still reaches the longest time.
    const double length = std::floor(timeTrack.getLength());
    // A length of 1 has the logarithm 0, which would lead to a division by zero below.
    if (length < 2.0)
        return shortestTime;
    const double offset = std::clamp<double>(x - timeTrack.getStartX(), 0.0, length);
    return shortestTime + std::pow(offset, std::log(timeSpan) / std::log(length));
}

juce::Line<float> EnvelopeStage::getSlopeConstraints(double time) const
{
    const float x = (area.getX() + static_cast<float>(placeTime(time).x)) / 2.0f;
    const float top = area.getY() + trackInset;
    // In an area lower than 10 pixels, both ends coincide, and getSlopeAt returns an empty result.
    return {x, std::max(area.getBottom() - trackInset, top), x, top};
}

juce::Point<int> EnvelopeStage::placeSlope(double time, double slope) const
{
    const auto track = getSlopeConstraints(time);
    return {toPixel(track.getStartX()),
            toPixel(track.getStartY() - (std::isnan(slope) ? 0.0 : slope) * track.getLength() + 1e-4)};
}

std::optional<double> EnvelopeStage::getSlopeAt(int y) const
{
    // Any time works here, because the time only changes the x position of the line.
    const auto track = getSlopeConstraints(shortestTime);
    if (track.getLength() <= 0.0f)
        return std::nullopt;
    return std::clamp((double{track.getStartY()} - y) / track.getLength(), 0.0, 1.0);
}

EnvelopeLayout::EnvelopeLayout(int width, int height)
{
    const auto graphWidth = static_cast<float>(std::max(width - 20, 0)), bottom = static_cast<float>(height - 22);
    titleBounds = {10.0f, 0.1f * static_cast<float>(height), graphWidth, 18.0f};
    editorBounds = titleBounds.withY(titleBounds.getBottom()).withBottom(bottom);
    captionBounds = {10.0f, bottom, graphWidth, 13.0f};

    // The attack takes the left 40 % and the release the right 50 %. The attack time moves along
    // the top edge, the release time along the bottom edge.
    const auto attackArea = editorBounds.withWidth(0.4f * graphWidth);
    attack = {attackArea, makeTimeTrack(attackArea, attackArea.getY()), 14995.0};

    const auto releaseArea = editorBounds.withTrimmedLeft(0.5f * graphWidth);
    // The ends of the release track are moved to whole pixels.
    const auto track = makeTimeTrack(releaseArea, releaseArea.getBottom());
    release = {releaseArea, {track.getStart().toInt().toFloat(), track.getEnd().toInt().toFloat()}, 24996.0};
}

} // namespace Sampler
