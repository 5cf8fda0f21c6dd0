#include "sfz/velmo_sfz_modulation.h"

#include <algorithm>
#include <optional>
#include <span>

namespace
{

constexpr uint8_t channel_pressure_source = 128;
constexpr uint8_t key_pressure_source = 129;

struct target_opcodes
{
    using opcode = std::optional<velmo_sfz_opcode_index>;

    opcode base;
    velmo_sfz_opcode_index controller;
    opcode channel_pressure;
    opcode key_pressure;
    opcode velocity;
};

// For each value that can be modulated, this table contains the opcodes that change it. The order must be the same as
// in velmo_sfz_target.
constexpr std::array<target_opcodes, velmo_sfz_target_count> targets{{
    {{}, velmo_sfz_op_gain_cc},
    {{}, velmo_sfz_op_cutoff_cc, velmo_sfz_op_cutoff_chanaft, velmo_sfz_op_cutoff_polyaft, velmo_sfz_op_fil_veltrack},
    {velmo_sfz_op_amplfo_depth, velmo_sfz_op_amplfo_depthcc, velmo_sfz_op_amplfo_depthchanaft,
     velmo_sfz_op_amplfo_depthpolyaft},
    {velmo_sfz_op_pitchlfo_depth, velmo_sfz_op_pitchlfo_depthcc, velmo_sfz_op_pitchlfo_depthchanaft,
     velmo_sfz_op_pitchlfo_depthpolyaft},
    {velmo_sfz_op_fillfo_depth, velmo_sfz_op_fillfo_depthcc, velmo_sfz_op_fillfo_depthchanaft,
     velmo_sfz_op_fillfo_depthpolyaft},
    {velmo_sfz_op_amplfo_freq, velmo_sfz_op_amplfo_freqcc, velmo_sfz_op_amplfo_freqchanaft,
     velmo_sfz_op_amplfo_freqpolyaft},
    {velmo_sfz_op_pitchlfo_freq, velmo_sfz_op_pitchlfo_freqcc, velmo_sfz_op_pitchlfo_freqchanaft,
     velmo_sfz_op_pitchlfo_freqpolyaft},
    {velmo_sfz_op_fillfo_freq, velmo_sfz_op_fillfo_freqcc, velmo_sfz_op_fillfo_freqchanaft,
     velmo_sfz_op_fillfo_freqpolyaft},
    {velmo_sfz_op_eq1_freq, velmo_sfz_op_eq1_freqcc, {}, {}, velmo_sfz_op_eq1_vel2freq},
    {velmo_sfz_op_eq2_freq, velmo_sfz_op_eq2_freqcc, {}, {}, velmo_sfz_op_eq2_vel2freq},
    {velmo_sfz_op_eq3_freq, velmo_sfz_op_eq3_freqcc, {}, {}, velmo_sfz_op_eq3_vel2freq},
    {velmo_sfz_op_eq1_bw, velmo_sfz_op_eq1_bwcc},
    {velmo_sfz_op_eq2_bw, velmo_sfz_op_eq2_bwcc},
    {velmo_sfz_op_eq3_bw, velmo_sfz_op_eq3_bwcc},
    {velmo_sfz_op_eq1_gain, velmo_sfz_op_eq1_gaincc, {}, {}, velmo_sfz_op_eq1_vel2gain},
    {velmo_sfz_op_eq2_gain, velmo_sfz_op_eq2_gaincc, {}, {}, velmo_sfz_op_eq2_vel2gain},
    {velmo_sfz_op_eq3_gain, velmo_sfz_op_eq3_gaincc, {}, {}, velmo_sfz_op_eq3_vel2gain},
}};

std::span<const velmo_sfz_modulation> modulations_of(const velmo_sfz_sound& sound)
{
    return {sound.modulations, sound.modulation_count};
}

std::span<const velmo_sfz_route> routes_of(const velmo_sfz_modulator& modulator)
{
    return {modulator.routes.data(), modulator.route_count};
}

std::span<const velmo_sfz_controller_crossfade> crossfades_of(const velmo_sfz_modulator& modulator)
{
    return {modulator.crossfades.data(), modulator.crossfade_count};
}

void add_target(velmo_sfz_modulator* modulator, uint8_t target, const velmo_sfz_sound& sound, uint8_t velocity)
{
    const auto value = [&](target_opcodes::opcode opcode) { return opcode ? static_cast<float>(sound[*opcode]) : 0; };
    const auto add_route = [&](uint8_t source, float amount)
    {
        if (amount != 0)
            modulator->routes[modulator->route_count++] = {target, source, amount};
    };

    const target_opcodes& opcodes = targets[target];
    modulator->base[target] = value(opcodes.base) + value(opcodes.velocity) * velocity / 127;
    add_route(channel_pressure_source, value(opcodes.channel_pressure));
    add_route(key_pressure_source, value(opcodes.key_pressure));
    for (const velmo_sfz_modulation& modulation : modulations_of(sound))
        if (modulation.opcode == opcodes.controller)
            add_route(modulation.controller, modulation.amount);
}

bool has_source(const velmo_sfz_modulator& modulator, uint8_t source)
{
    return std::ranges::count(routes_of(modulator), source, &velmo_sfz_route::source) > 0 ||
           std::ranges::count(crossfades_of(modulator), source, &velmo_sfz_controller_crossfade::controller) > 0 ||
           (modulator.zone_fade && modulator.zone_fade->controller == source);
}

uint8_t source_value(const velmo_sfz_controllers& controllers, uint8_t source, uint8_t key)
{
    switch (source)
    {
    case channel_pressure_source: return controllers.channel_pressure;
    case key_pressure_source: return controllers.key_pressures[key];
    default: return controllers.values[source];
    }
}

} // namespace

void velmo_sfz_modulator_initialize(velmo_sfz_modulator* modulator, const velmo_sfz_sound& sound, uint8_t velocity)
{
    modulator->bend_up = static_cast<float>(sound[velmo_sfz_op_bend_up]);
    modulator->bend_down = static_cast<float>(sound[velmo_sfz_op_bend_down]);
    modulator->bend_step = static_cast<float>(sound[velmo_sfz_op_bend_step]);

    modulator->crossfade_curve = {static_cast<float>(sound[velmo_sfz_op_xf_cccurve]),
                                  static_cast<float>(sound[velmo_sfz_op_xf_cccurve_smoothness])};
    modulator->crossfade_count = static_cast<uint8_t>(sound.crossfade_count);
    std::copy_n(sound.crossfades, sound.crossfade_count, modulator->crossfades.begin());

    modulator->route_count = 0;
    for (uint8_t target = 0; target < velmo_sfz_target_count; ++target)
        add_target(modulator, target, sound, velocity);
}

bool velmo_sfz_modulator_is_affected_by(const velmo_sfz_modulator& modulator, const velmo_midi_message& message,
                                        uint8_t key)
{
    switch (message.type)
    {
    case velmo_midi_control_change:
        return velmo_midi_resets_controllers(message.data1) || has_source(modulator, message.data1);
    case velmo_midi_channel_pressure: return has_source(modulator, channel_pressure_source);
    case velmo_midi_key_pressure: return message.data1 == key && has_source(modulator, key_pressure_source);
    default: return message.type == velmo_midi_pitch_bend;
    }
}

velmo_sfz_target_values velmo_sfz_modulator_get_values(const velmo_sfz_modulator& modulator,
                                                       const velmo_sfz_controllers& controllers, uint8_t key)
{
    velmo_sfz_target_values values = modulator.base;
    for (const velmo_sfz_route& route : routes_of(modulator))
        values[route.target] += route.amount * source_value(controllers, route.source, key) / 127;
    return values;
}

float velmo_sfz_modulator_get_crossfade_gain(const velmo_sfz_modulator& modulator,
                                             const velmo_sfz_controllers& controllers)
{
    float gain = 1;
    for (const velmo_sfz_controller_crossfade& fade : crossfades_of(modulator))
        gain *=
            velmo_sfz_crossfade_gain(controllers.values[fade.controller], fade.in, fade.out, modulator.crossfade_curve);
    if (const auto& fade = modulator.zone_fade)
        gain *=
            velmo_sfz_crossfade_gain(controllers.values[fade->controller], fade->in, fade->out, velmo_sfz_equal_power);
    return gain;
}

float velmo_sfz_modulator_get_bend_cents(const velmo_sfz_modulator& modulator, const velmo_sfz_controllers& controllers)
{
    const float wheel = controllers.bend;
    const float cents = wheel >= 0 ? modulator.bend_up * wheel / 8191 : modulator.bend_down * wheel / -8192;
    return modulator.bend_step > 1 ? std::round(cents / modulator.bend_step) * modulator.bend_step : cents;
}

double velmo_sfz_sum_modulations(const velmo_sfz_sound& sound, velmo_sfz_opcode_index opcode,
                                 const velmo_sfz_controllers& controllers)
{
    double sum = 0;
    for (const velmo_sfz_modulation& modulation : modulations_of(sound))
        if (modulation.opcode == opcode)
            sum += double{modulation.amount} * controllers.values[modulation.controller] / 127;
    return sum;
}
