#include "sfz/velmo_sfz_controllers.h"

#include "runtime/velmo_utilities.h"

#include <utility>

namespace
{

constexpr int bend_centre = 8192;

template <typename T>
bool store(T& place, T value)
{
    return std::exchange(place, value) != value;
}

bool reset_to_defaults(velmo_sfz_controllers* controllers, bool only_pedals)
{
    velmo_sfz_controllers rest;
    velmo_sfz_controllers_reset(&rest);
    const velmo_sfz_controllers before = *controllers;
    if (!only_pedals)
    {
        *controllers = rest;
        controllers->values = before.values;
        for (const uint8_t number : {velmo_midi_modulation_wheel_controller, velmo_midi_expression_controller})
            controllers->values[number] = rest.values[number];
    }
    for (uint8_t number = 0; number < rest.values.size(); ++number)
        if (velmo_midi_is_pedal(number))
            controllers->values[number] = rest.values[number];
    return *controllers != before;
}

} // namespace

void velmo_sfz_controllers_reset(velmo_sfz_controllers* controllers)
{
    *controllers = {};
    for (uint8_t number = 0; number < controllers->values.size(); ++number)
        controllers->values[number] = velmo_get_default_midi_controller_value(number);
}

bool velmo_sfz_controllers_apply(velmo_sfz_controllers* controllers, const velmo_midi_message& message)
{
    switch (message.type)
    {
    case velmo_midi_control_change:
        if (velmo_midi_resets_controllers(message.data1))
            return reset_to_defaults(controllers, message.data1 == velmo_midi_all_sound_off_controller);
        return store(controllers->values[message.data1], message.data2);
    case velmo_midi_channel_pressure: return store(controllers->channel_pressure, message.data1);
    case velmo_midi_key_pressure:
        controllers->last_key_pressure = message.data2;
        return store(controllers->key_pressures[message.data1], message.data2);
    case velmo_midi_pitch_bend:
    {
        const int wheel = velmo_midi_convert_bytes_to_pitch_wheel(message.data2, message.data1);
        return store(controllers->bend, static_cast<int16_t>(wheel - bend_centre));
    }
    default: return false;
    }
}
