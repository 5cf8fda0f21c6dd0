// The "Balance" effect turns down the left or the right side of a stereo signal. It doesn't change mono audio. If there
// are more than two channels, it only affects the first two.

#include "effects/velmo_builtin_effects.h"
#include "effects/velmo_effect_definition.h"

namespace
{

constexpr double hard_right = 100.0;
constexpr velmo_parameter_definition parameters[] = {{"Balance", "%", -hard_right, hard_right, 0.0}};

struct balance_effect
{
    velmo_effect_settings<std::size(parameters)> settings;
    float left_gain;
    float right_gain;
};

void balance_effect_update(balance_effect* effect, uint8_t)
{
    const double position = effect->settings.values[0] / hard_right;
    effect->left_gain = static_cast<float>(std::min(1.0, 1.0 - position));
    effect->right_gain = static_cast<float>(std::min(1.0, 1.0 + position));
}

void balance_effect_process(balance_effect* effect, const float* const* inputs, uint32_t frames, float* output)
{
    const uint8_t channels = effect->settings.channels;
    velmo_effect_pass_through(inputs[0], frames * channels, output);
    if (channels < 2)
        return;
    for (uint32_t frame = 0; frame < frames; ++frame, output += channels)
    {
        output[0] *= effect->left_gain;
        output[1] *= effect->right_gain;
    }
}

constexpr velmo_effect_definition<balance_effect> definition{.name = "Balance",
                                                             .parameters = parameters,
                                                             .reports_silence = false,
                                                             .update = balance_effect_update,
                                                             .process = balance_effect_process};

} // namespace

constinit const velmo_custom_effect velmo_balance_effect = velmo_make_effect<definition>();
