// Prepares the engine to continue a legato line in another articulation. A legato line is a phrase of connected notes.

#pragma once

#include <array>
#include <cstddef>
#include <span>

namespace Sampler
{

class ExtendedEngine;
class QvArticulationModel;

/// Use this if other articulations have to continue a legato line. Add the articulations that have played the line
/// until now as sources, and those that will continue it as targets. Don't add an articulation twice.
///
/// Doesn't allocate, and doesn't keep the articulations alive. You can use it on the message thread, because only this
/// thread removes articulations. Other threads must hold the MIDI mutex as long as they use it.
class LegatoTransition
{
public:
    /// The maximum number of patches that all sources can have together. The same limit applies to the targets. If
    /// there are more patches, the articulation changes without a transition.
    static constexpr std::size_t capacity = 1024;

    void addSource(const QvArticulationModel& articulation) { sources.add(articulation); }
    void addTarget(const QvArticulationModel& articulation) { targets.add(articulation); }

    bool hasSources() const { return sources.count > 0; }
    bool hasTargets() const { return targets.count > 0; }

    /// Tells the engine to play the next note as a transition from the sources to the targets. Does nothing if the
    /// sources or the targets have no loaded patches.
    void prepare(ExtendedEngine& engine) const;

private:
    struct Side
    {
        void add(const QvArticulationModel& articulation);
        std::span<const QvArticulationModel* const> get() const;

        std::array<const QvArticulationModel*, capacity> articulations;
        std::size_t count = 0;
    };

    Side sources, targets;
};

} // namespace Sampler
