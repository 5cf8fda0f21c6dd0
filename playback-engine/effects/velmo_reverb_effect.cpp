// The "Reverb" effect is a feedback delay network with sixteen delay lines. The matrix that feeds the lines back into
// each other neither adds nor removes energy, so only the gains of the lines determine the decay time. Each output
// channel uses a different mix of the lines.

#include "effects/velmo_builtin_effects.h"
#include "effects/velmo_effect_definition.h"
#include "runtime/velmo_utilities.h"

#include <array>
#include <cmath>
#include <numbers>

namespace
{

enum parameter_index
{
    decay_time,
    damping,
    dry_level,
    wet_level
};

constexpr velmo_parameter_definition parameters[] = {
    {"Decay time", "s", 0.1, 30.0, 2.0},
    {"Damping", "Hz", 500.0, 30000.0, 8000.0},
    {"Dry level", "dB", -100.0, 12.0, 0.0},
    {"Wet level", "dB", -100.0, 12.0, -12.0},
};

/// The ratios between these delays aren't simple. Otherwise, echoes would coincide, which sounds metallic.
constexpr double line_milliseconds[] = {19.3, 22.9, 26.3, 29.3, 33.7, 37.9, 41.9, 46.1,
                                        50.9, 55.7, 60.7, 65.9, 71.9, 77.3, 83.9, 90.7};
constexpr size_t line_count = std::size(line_milliseconds);
static_assert(line_count >= velmo_max_channels);

/// 1 / sqrt(line_count)
constexpr float normalization = 0.25f;

using line_samples = std::array<float, line_count>;

struct delay_line
{
    float* samples; ///< Points into the `storage` of the effect.
    uint32_t length;
    uint32_t cursor;
    float gain;
    float damped; ///< The state of the low-pass filter of this line.
};

struct reverb_effect
{
    velmo_effect_settings<std::size(parameters)> settings;
    float* storage;
    delay_line lines[line_count];
    float damping_memory;
    float dry_gain;
    float wet_gain;
};

bool reverb_effect_initialize(reverb_effect* effect, const velmo_memory_functions* memory)
{
    uint32_t total = 0;
    for (size_t index = 0; index < line_count; ++index)
    {
        const double frames = velmo_milliseconds_to_frames(line_milliseconds[index], effect->settings.sample_rate);
        effect->lines[index].length = static_cast<uint32_t>(frames);
        total += effect->lines[index].length;
    }
    effect->storage = velmo_allocate_zeroed<float>(memory, total);
    if (!effect->storage)
        return false;

    float* unused = effect->storage;
    for (delay_line& line : effect->lines)
    {
        line.samples = unused;
        unused += line.length;
    }
    return true;
}

void reverb_effect_destroy(reverb_effect* effect, const velmo_memory_functions* memory)
{
    velmo_deallocate(memory, effect->storage);
}

void reverb_effect_update(reverb_effect* effect, uint8_t)
{
    const double* values = effect->settings.values;
    const double rate = effect->settings.sample_rate;
    const double decibels_per_frame = -60.0 / (values[decay_time] * rate);
    for (delay_line& line : effect->lines)
        line.gain = static_cast<float>(velmo_decibels_to_linear(decibels_per_frame * line.length));
    effect->damping_memory = static_cast<float>(std::exp(-2.0 * std::numbers::pi * values[damping] / rate));
    effect->dry_gain = static_cast<float>(velmo_decibels_to_linear(values[dry_level]));
    effect->wet_gain = static_cast<float>(velmo_decibels_to_linear(values[wet_level]));
}

float read_line(delay_line* line, float damping_memory)
{
    const float sample = line->samples[line->cursor];
    const float damped = sample + (line->damped - sample) * damping_memory;
    // End the tail before its samples become denormal numbers, because many processors calculate very slowly with
    // these.
    line->damped = std::abs(damped) > 1e-15f ? damped : 0.0f;
    return line->damped * line->gain;
}

void write_line(delay_line* line, float sample)
{
    line->samples[line->cursor] = sample;
    if (++line->cursor == line->length)
        line->cursor = 0;
}

/// Mixes the lines with a Hadamard transform. Each result contains the same amount of every line.
void scatter(line_samples& samples)
{
    for (size_t span = 1; span < line_count; span *= 2)
    {
        for (size_t low = 0; low < line_count; ++low)
        {
            if (low & span)
                continue;
            const float difference = samples[low] - samples[low + span];
            samples[low] += samples[low + span];
            samples[low + span] = difference;
        }
    }
    for (float& sample : samples)
        sample *= normalization;
}

void reverb_effect_process(reverb_effect* effect, const float* const* inputs, uint32_t frames, float* output)
{
    const uint8_t channels = effect->settings.channels;
    const float* input = inputs[0];
    for (uint32_t frame = 0; frame < frames; ++frame, input += channels, output += channels)
    {
        line_samples echoes;
        for (size_t line = 0; line < line_count; ++line)
            echoes[line] = read_line(&effect->lines[line], effect->damping_memory);
        scatter(echoes);
        for (size_t line = 0, channel = 0; line < line_count; ++line)
        {
            write_line(&effect->lines[line], echoes[line] + input[channel] * normalization);
            channel = channel + 1 == channels ? 0 : channel + 1;
        }
        for (size_t channel = 0; channel < channels; ++channel)
            output[channel] = input[channel] * effect->dry_gain + echoes[channel] * effect->wet_gain;
    }
}

void reverb_effect_reset_processing_state(reverb_effect* effect)
{
    for (delay_line& line : effect->lines)
    {
        std::fill_n(line.samples, line.length, 0.0f);
        line.damped = 0.0f;
    }
}

constexpr velmo_effect_definition<reverb_effect> definition{.name = "Reverb",
                                                            .parameters = parameters,
                                                            .reports_silence = false,
                                                            .update = reverb_effect_update,
                                                            .process = reverb_effect_process,
                                                            .reset = reverb_effect_reset_processing_state,
                                                            .initialize = reverb_effect_initialize,
                                                            .destroy = reverb_effect_destroy};

} // namespace

constinit const velmo_custom_effect velmo_reverb_effect = velmo_make_effect<definition>();
