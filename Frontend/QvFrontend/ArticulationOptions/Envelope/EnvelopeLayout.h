// Where an envelope's handles lie in its graph, and which values their places stand for.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// The attack or the release. Times are milliseconds, on a scale that gives short ones more room.
struct EnvelopeStage
{
    /// Its part of the graph.
    juce::Rectangle<float> area;
    /// The way of the time handle, from 5 ms to 5 ms more than `timeSpan`.
    juce::Line<float> timeTrack;
    double timeSpan = 0.0;

    /// A value beyond the track lies beyond it, though no further than 10,000 pixels.
    juce::Point<int> placeTime(double time) const;
    double getTimeAt(int x) const;

    /// Halfway to the time handle, from 0 at the bottom to 1 at the top.
    juce::Line<float> getSlopeConstraints(double time) const;
    juce::Point<int> placeSlope(double time, double slope) const;
    /// None in a graph that is too low to tell.
    std::optional<double> getSlopeAt(int y) const;
};

struct EnvelopeLayout
{
    EnvelopeLayout(int width, int height);

    juce::Rectangle<float> titleBounds, editorBounds, captionBounds;
    EnvelopeStage attack, release;
};

} // namespace Sampler
