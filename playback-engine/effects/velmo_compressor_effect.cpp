// The "Compressor/Limiter" effect turns down all channels by the same amount when the peak of its side chain exceeds
// the threshold. If nothing is sent to the side chain, it receives the signal of the bus. With a high ratio and no
// attack time, the effect works as a limiter.

#include "effects/velmo_builtin_effects.h"
#include "effects/velmo_effect_definition.h"
#include "runtime/velmo_utilities.h"

#include <cmath>

namespace
{

enum parameter_index
{
    threshold,
    ratio,
    attack,
    release,
    makeup_gain
};

constexpr velmo_parameter_definition parameters[] = {
    {"Threshold", "dB", -80.0, 0.0, -12.0},  {"Ratio", "", 1.0, 1000.0, 4.0},
    {"Attack", "ms", 0.0, 1000.0, 10.0},     {"Release", "ms", 0.0, 5000.0, 100.0},
    {"Makeup gain", "dB", -24.0, 48.0, 0.0},
};
constexpr const char* input_names[] = {"Input", "Side chain"};

struct compressor_effect
{
    velmo_effect_settings<std::size(parameters)> settings;
    double threshold_level;
    /// These two numbers define how fast the reduction rises and falls. In each frame, its distance to the target value
    /// is multiplied by one of them.
    double attack_memory;
    double release_memory;
    /// In decibels. Rises immediately when the signal gets louder, and falls with the release time.
    double held_reduction;
    double reduction; ///< In decibels. Follows `held_reduction` with the attack time.
};

double memory_of(double milliseconds, double sample_rate)
{
    const double frames = velmo_milliseconds_to_frames(milliseconds, sample_rate);
    return frames > 0.0 ? std::exp(-1.0 / frames) : 0.0;
}

void compressor_effect_update(compressor_effect* effect, uint8_t)
{
    const double* values = effect->settings.values;
    effect->threshold_level = velmo_decibels_to_linear(values[threshold]);
    effect->attack_memory = memory_of(values[attack], effect->settings.sample_rate);
    effect->release_memory = memory_of(values[release], effect->settings.sample_rate);
}

double wanted_reduction(const compressor_effect* effect, std::span<const float> side_chain_frame)
{
    float peak = 0.0f;
    for (const float sample : side_chain_frame)
        peak = std::max(peak, std::abs(sample));
    if (peak <= effect->threshold_level || std::isinf(peak))
        return 0.0;
    return 20.0 * std::log10(peak / effect->threshold_level) * (1.0 - 1.0 / effect->settings.values[ratio]);
}

double approach(double value, double goal, double memory)
{
    // Jump to the goal if it is very close. Otherwise, the distance would become a denormal number, and many processors
    // calculate very slowly with these.
    return std::abs(value - goal) < 1e-9 ? goal : goal + (value - goal) * memory;
}

void compressor_effect_process(compressor_effect* effect, const float* const* inputs, uint32_t frames, float* output)
{
    const uint8_t channels = effect->settings.channels;
    for (uint32_t first = 0; first < frames * channels; first += channels)
    {
        const double wanted = wanted_reduction(effect, {inputs[1] + first, channels});
        effect->held_reduction = std::max(wanted, approach(effect->held_reduction, wanted, effect->release_memory));
        effect->reduction = approach(effect->reduction, effect->held_reduction, effect->attack_memory);

        const double decibels = effect->settings.values[makeup_gain] - effect->reduction;
        const auto gain = static_cast<float>(velmo_decibels_to_linear(decibels));
        for (uint32_t index = first; index < first + channels; ++index)
            output[index] = inputs[0][index] * gain;
    }
}

void compressor_effect_reset_processing_state(compressor_effect* effect)
{
    effect->held_reduction = 0.0;
    effect->reduction = 0.0;
}

constexpr velmo_effect_definition<compressor_effect> definition{.name = "Compressor/Limiter",
                                                                .parameters = parameters,
                                                                .inputs = input_names,
                                                                .update = compressor_effect_update,
                                                                .process = compressor_effect_process,
                                                                .reset = compressor_effect_reset_processing_state};

} // namespace

constinit const velmo_custom_effect velmo_compressor_effect = velmo_make_effect<definition>();
