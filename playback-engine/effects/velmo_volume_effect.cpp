// The "Volume" effect applies the same gain to all channels. Each bus has a "Volume" effect in slot 0, which works as
// its fader.

#include "effects/velmo_builtin_effects.h"
#include "effects/velmo_effect_definition.h"
#include "runtime/velmo_utilities.h"

namespace
{

constexpr velmo_parameter_definition parameters[] = {{"Volume", "dB", -100.0, 100.0, 0.0}};

struct volume_effect
{
    velmo_effect_settings<std::size(parameters)> settings;
    float gain;
};

void volume_effect_update(volume_effect* effect, uint8_t)
{
    effect->gain = static_cast<float>(velmo_decibels_to_linear(effect->settings.values[0]));
}

void volume_effect_process(volume_effect* effect, const float* const* inputs, uint32_t frames, float* output)
{
    const uint32_t samples = frames * effect->settings.channels;
    const float gain = effect->gain;
    velmo_effect_pass_through(inputs[0], samples, output);
    if (gain != 1.0f)
        for (float& sample : std::span(output, samples))
            sample *= gain;
}

constexpr velmo_effect_definition<volume_effect> definition{
    .name = "Volume", .parameters = parameters, .update = volume_effect_update, .process = volume_effect_process};

} // namespace

constinit const velmo_custom_effect velmo_volume_effect = velmo_make_effect<definition>();
