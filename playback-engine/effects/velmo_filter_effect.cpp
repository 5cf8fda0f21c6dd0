// The "Filter" effect is a resonant filter with a slope of 12 or 24 dB per octave. For 24 dB, two equal filters process
// the signal one after the other.

#include "dsp/velmo_biquad.h"
#include "effects/velmo_builtin_effects.h"
#include "effects/velmo_effect_definition.h"

#include <numbers>

namespace
{

// Filters the input with one of four biquad designs, once or twice. The update function picks the
// design and calculates one set of coefficients, which both passes share. The process function
// writes the first pass to the output, and for the steep slope it filters the output again in
// place. Each pass has its own states, because the two passes see different signals.
constexpr const char* type_names[] = {"Low pass", "High pass", "Band pass", "Band reject"};
// The value of the "Type" parameter is an index into both arrays, so the designs must have the
// same order as the names.
constexpr decltype(&velmo_biquad_low_pass) designs[] = {velmo_biquad_low_pass, velmo_biquad_high_pass,
                                                        velmo_biquad_band_pass, velmo_biquad_band_reject};
constexpr const char* slope_names[] = {"12 dB/octave", "24 dB/octave"};

enum parameter_index
{
    type,
    cutoff,
    resonance,
    slope
};

// The order must match the enum above. For parameters with names, the maximum is the last index:
// four types give a range from 0 to 3.
constexpr velmo_parameter_definition parameters[] = {
    {"Type", "", 0, std::size(type_names) - 1, 0, type_names},
    {"Cutoff", "Hz", 10.0, 30000.0, 20000.0},
    {"Resonance", "Q", 0.1, 40.0, std::numbers::sqrt2 / 2.0},
    {"Slope", "", 0, std::size(slope_names) - 1, 0, slope_names},
};

struct filter_effect
{
    velmo_effect_settings<std::size(parameters)> settings;
    velmo_biquad_coefficients coefficients;
    velmo_biquad_state first_states[velmo_max_channels];
    velmo_biquad_state second_states[velmo_max_channels];
};

bool is_steep(const filter_effect* effect)
{
    // The slope is stored as a number: 0 means one pass, and 1 means two.
    return effect->settings.values[slope] > 0;
}

void filter_effect_update(filter_effect* effect, uint8_t)
{
    const double* values = effect->settings.values;
    const auto design = designs[static_cast<size_t>(values[type])];
    // The coefficients depend on three parameters and the sample rate, so they are calculated
    // again whichever parameter has changed. The states of the first filter are kept, so the sound
    // continues.
    effect->coefficients = design(values[cutoff], values[resonance], effect->settings.sample_rate);
    // If the second filter isn't used now, clear its state, so that no old audio is heard when it is used again.
    if (!is_steep(effect))
        std::ranges::fill(effect->second_states, velmo_biquad_state{});
}

void filter_effect_process(filter_effect* effect, const float* const* inputs, uint32_t frames, float* output)
{
    const uint8_t channels = effect->settings.channels;
    velmo_biquad_process(&effect->coefficients, effect->first_states, channels, inputs[0], output, frames);
    if (is_steep(effect))
        velmo_biquad_process(&effect->coefficients, effect->second_states, channels, output, output, frames);
}

// Builds a new effect from the settings and coefficients, which sets everything else to zero,
// including the states of both filters. A new field that must survive a reset has to be listed
// here too.
void filter_effect_reset_processing_state(filter_effect* effect)
{
    *effect = {.settings = effect->settings, .coefficients = effect->coefficients};
}

constexpr velmo_effect_definition<filter_effect> definition{.name = "Filter",
                                                            .parameters = parameters,
                                                            .update = filter_effect_update,
                                                            .process = filter_effect_process,
                                                            .reset = filter_effect_reset_processing_state};

} // namespace

constinit const velmo_custom_effect velmo_filter_effect = velmo_make_effect<definition>();
