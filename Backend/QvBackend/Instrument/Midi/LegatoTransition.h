// Lets a held legato note go on in another articulation.

#pragma once

#include <array>
#include <cstddef>
#include <span>

namespace Sampler
{

class ExtendedEngine;
class QvArticulationModel;

/// Collects the articulations on both sides of a change, none of them twice. It allocates nothing, and keeps none of
/// them alive: it is for the message thread, which alone removes them, and for others within one hold of the MIDI
/// mutex.
class LegatoTransition
{
public:
    /// Patches on one side. Beyond it the switch is made without a transition.
    static constexpr std::size_t capacity = 1024;

    void addSource(const QvArticulationModel& articulation) { sources.add(articulation); }
    void addTarget(const QvArticulationModel& articulation) { targets.add(articulation); }

    bool hasSources() const { return sources.count > 0; }
    bool hasTargets() const { return targets.count > 0; }

    /// Marks the deployed patches for the next note. When a side has none there is nothing to mark.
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
