// An effect for tests, "Probe", that notes what the mixer does to it. Its output is
// `input 0 * gain + input 1 * sideChainWeight`, and the gain is its one parameter.
#pragma once

#include "velmo_tables.h"

#include <ostream>
#include <vector>

namespace test
{

/// Outlives the mixers that it is registered with. All instances share these notes.
struct ProbeEffect
{
    static constexpr float sideChainWeight = 100;

    /// One call of `process`.
    struct Span
    {
        int frames;
        double gain;

        bool operator==(const Span&) const = default;
        friend void PrintTo(const Span& span, std::ostream* out) { *out << span.frames << " at " << span.gain; }
    };

    /// Throws when the mixer refuses.
    void registerWith(velmo_mixer* mixer);

    bool hasTail = false;
    uint32_t highestSampleRate = 192000;

    std::vector<Span> spans;
    uint32_t processedSampleRate = 0; ///< What the instance that ran last was created for.
    int resets = 0;
    double bpm = 0;
    int tempoFrame = 0; ///< Where in its block the last tempo began.
    int numerator = 0;
    int denominator = 0;
};

} // namespace test
