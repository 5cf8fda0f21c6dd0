// Converts between the values of an envelope and the positions of its handles in the graph.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// The attack or the release of the envelope. Times are in milliseconds. The time axis isn't linear: short times have
/// more space.
struct EnvelopeStage
{
    /// The part of the graph that shows this stage.
    juce::Rectangle<float> area;
    /// The line on which the time handle moves. Its start means 5 ms, and its end means 5 ms plus `timeSpan`.
    juce::Line<float> timeTrack;
    double timeSpan = 0.0;

    /// Returns the position of the time handle. Times that are too long for the track lead to a position beyond its
    /// end.
    juce::Point<int> placeTime(double time) const;
    double getTimeAt(int x) const;

    /// Returns the vertical line on which the slope handle moves. The line is halfway between the beginning of the
    /// stage and the time handle. Its lower end means a slope of 0, and its upper end means 1.
    juce::Line<float> getSlopeConstraints(double time) const;
    juce::Point<int> placeSlope(double time, double slope) const;
    /// Returns an empty result if the graph is too small to have a slope handle.
    std::optional<double> getSlopeAt(int y) const;
};

struct EnvelopeLayout
{
    EnvelopeLayout(int width, int height);

    juce::Rectangle<float> titleBounds, editorBounds, captionBounds;
    EnvelopeStage attack, release;
};

} // namespace Sampler
