// An effect for tests, which records how the mixer uses it. Its name is "Probe", and `gain` is its only parameter.
// Its output is `input 0 * gain + input 1 * sideChainWeight`.
#pragma once

#include "velmo_tables.h"

#include <ostream>
#include <vector>

namespace test
{

/// Registers the "Probe" effect with mixers. The members record how these mixers use the instances of the effect. Must
/// outlive the mixers.
struct ProbeEffect
{
    static constexpr float sideChainWeight = 100;

    /// One call in which the effect has processed audio: the number of frames, and the gain that was set.
    struct Span
    {
        int frames;
        double gain;

        bool operator==(const Span&) const = default;
        friend void PrintTo(const Span& span, std::ostream* out) { *out << span.frames << " at " << span.gain; }
    };

    /// Throws if the mixer returns an error.
    void registerWith(velmo_mixer* mixer);

    bool hasTail = false;
    uint32_t highestSampleRate = 192000;

    std::vector<Span> spans;
    uint32_t processedSampleRate = 0; ///< The sample rate of the instance that was processed last.
    int resets = 0;
    double bpm = 0;
    int tempoFrame = 0; ///< The frame within the block from which the last tempo applies.
    int numerator = 0;
    int denominator = 0;
};

} // namespace test
