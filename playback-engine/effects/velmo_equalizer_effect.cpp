// The "Equalizer" effect has ten bands. Each band raises or lowers the level around its frequency. Bands with a gain of
// 0 dB need no processor time.

#include "dsp/velmo_biquad.h"
#include "effects/velmo_builtin_effects.h"
#include "effects/velmo_effect_definition.h"

#include <array>

namespace
{

// Sends the input through a series of peak filters, one for each band. The update function turns
// the three settings of one band into filter coefficients, or switches the band off. The process
// function copies the input to the output, and then each active band filters the output in place,
// so each one hears the result of the bands before it. The order of this enum is also the order of
// the parameters within a band.
enum band_parameter
{
    frequency,
    gain,
    bandwidth,
    parameters_per_band
};

constexpr const char* parameter_names[][parameters_per_band] = {
    {"Band 1 frequency", "Band 1 gain", "Band 1 bandwidth"}, {"Band 2 frequency", "Band 2 gain", "Band 2 bandwidth"},
    {"Band 3 frequency", "Band 3 gain", "Band 3 bandwidth"}, {"Band 4 frequency", "Band 4 gain", "Band 4 bandwidth"},
    {"Band 5 frequency", "Band 5 gain", "Band 5 bandwidth"}, {"Band 6 frequency", "Band 6 gain", "Band 6 bandwidth"},
    {"Band 7 frequency", "Band 7 gain", "Band 7 bandwidth"}, {"Band 8 frequency", "Band 8 gain", "Band 8 bandwidth"},
    {"Band 9 frequency", "Band 9 gain", "Band 9 bandwidth"}, {"Band 10 frequency", "Band 10 gain", "Band 10 bandwidth"},
};
// The default frequency doubles with each row of names. An eleventh row would get 32 kHz, which is
// above the maximum of 30 kHz.
constexpr size_t band_count = std::size(parameter_names);

/// By default, all gains are 0 dB. The frequencies of the bands are one octave apart, from 31.25 Hz to 16 kHz.
constexpr auto make_parameters()
{
    std::array<velmo_parameter_definition, band_count * parameters_per_band> all;
    for (size_t band = 0; band < band_count; ++band)
    {
        // The parameters of a band are next to each other. For example, the third band (index 2)
        // has the parameters 6 to 8.
        velmo_parameter_definition* own = &all[band * parameters_per_band];
        own[frequency] = {parameter_names[band][frequency], "Hz", 0.0, 30000.0, 31.25 * (1 << band)};
        own[gain] = {parameter_names[band][gain], "dB", -96.0, 48.0, 0.0};
        own[bandwidth] = {parameter_names[band][bandwidth], "octaves", 0.001, 12.0, 1.0};
    }
    return all;
}

constexpr auto parameters = make_parameters();

struct equalizer_band
{
    bool active;
    velmo_biquad_coefficients coefficients;
    // Each channel needs its own filter memory, but all channels share the coefficients.
    velmo_biquad_state states[velmo_max_channels];
};

struct equalizer_effect
{
    velmo_effect_settings<parameters.size()> settings;
    equalizer_band bands[band_count];
};

void equalizer_effect_update(equalizer_effect* effect, uint8_t parameter)
{
    // Parameter 7, for example, gives the index 2, and the values of this band start at 6. So 7 is
    // the gain of the third band.
    const size_t index = parameter / parameters_per_band;
    const double* values = &effect->settings.values[index * parameters_per_band];
    const double rate = effect->settings.sample_rate;
    equalizer_band* band = &effect->bands[index];
    // A peak filter can't work at or above half the sample rate, but the parameter range allows
    // it: at 44100 Hz, this switches off bands from 22050 Hz. Clearing the whole band also removes
    // its filter states, so it starts without old audio when it becomes active again.
    if (values[gain] == 0.0 || values[frequency] == 0.0 || values[frequency] >= rate / 2.0)
    {
        *band = {};
        return;
    }
    // The states stay as they are, so a band that is already playing continues from its past
    // samples.
    band->active = true;
    band->coefficients = velmo_biquad_peak(values[frequency], values[gain], values[bandwidth], rate);
}

void equalizer_effect_process(equalizer_effect* effect, const float* const* inputs, uint32_t frames, float* output)
{
    const uint8_t channels = effect->settings.channels;
    // The bands only change the output buffer, so it must contain the input first. If no band is
    // active, this copy is the result.
    velmo_effect_pass_through(inputs[0], frames * channels, output);
    for (equalizer_band& band : effect->bands)
        if (band.active)
            velmo_biquad_process(&band.coefficients, band.states, channels, output, output, frames);
}

void equalizer_effect_reset_processing_state(equalizer_effect* effect)
{
    // Only the audio memory is cleared. The coefficients still match the settings, so no update is
    // needed afterwards.
    for (equalizer_band& band : effect->bands)
        std::ranges::fill(band.states, velmo_biquad_state{});
}

constexpr velmo_effect_definition<equalizer_effect> definition{.name = "Equalizer",
                                                               .parameters = parameters,
                                                               .update = equalizer_effect_update,
                                                               .process = equalizer_effect_process,
                                                               .reset = equalizer_effect_reset_processing_state};

} // namespace

constinit const velmo_custom_effect velmo_equalizer_effect = velmo_make_effect<definition>();
