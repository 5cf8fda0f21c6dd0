#include "sfz/velmo_sfz_access.h"
#include "sfz/velmo_sfz_dispatch.h"
#include "sfz/velmo_sfz_player_record.h"
#include "velmo_sfz_player.h"

#include <cmath>
#include <limits>

namespace
{

using settings = velmo_sfz_patch_settings;

// The allowed values. NaN doesn't lie in any range, so it is rejected, too.
constexpr velmo_sfz_range<double> gain_range = {-144, 100};
constexpr velmo_sfz_range<double> pan_range = {-100, 100};
constexpr velmo_sfz_range<double> tune_range = {-9600, 9600};
constexpr velmo_sfz_range<double> time_range = {0, std::numeric_limits<float>::max()};

/// Finds a patch and calls `action(velmo_sfz_patch*)` with it. `is_valid` says whether the caller's other arguments are
/// valid, such as the new value of a setting. If it is false, returns velmo_error_invalidinput instead. Takes the mixer
/// lock. The caller may hold this lock already, because it is recursive.
template <typename Action>
velmo_result visit_patch(velmo_mixer* mixer, const char* generator, uint32_t patch, bool is_valid, Action action)
{
    const auto operation = [&](velmo_sfz_patch* found)
    {
        if (!is_valid)
            return velmo_error_invalidinput;
        action(found);
        return velmo_success;
    };
    return velmo_sfz_with_locked_patch(mixer, generator, patch, operation);
}

template <typename Value>
velmo_result set(velmo_mixer* mixer, const char* generator, uint32_t patch, Value settings::*field, Value value,
                 bool is_valid = true)
{
    return visit_patch(mixer, generator, patch, is_valid,
                       [&](velmo_sfz_patch* found) { found->settings.*field = value; });
}

template <typename Value>
velmo_result get(velmo_mixer* mixer, const char* generator, uint32_t patch, Value settings::*field, Value* value)
{
    return visit_patch(mixer, generator, patch, value != nullptr,
                       [&](velmo_sfz_patch* found) { *value = found->settings.*field; });
}

} // namespace

velmo_result velmo_mixer_sfz_player_generator_get_patch(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                        velmo_sfz_patch** handle)
{
    return visit_patch(mixer, generator, patch, handle != nullptr, [&](velmo_sfz_patch* found) { *handle = found; });
}

velmo_result velmo_sfz_player_generator_set_patch_input_channel(velmo_mixer* mixer, const char* generator,
                                                                uint32_t patch, uint8_t channel)
{
    return visit_patch(mixer, generator, patch, channel <= velmo_sfz_last_channel,
                       [&](velmo_sfz_patch* found)
                       { velmo_sfz_patch_set_input(found, found->settings.port, channel); });
}

velmo_result velmo_sfz_player_generator_get_patch_input_channel(velmo_mixer* mixer, const char* generator,
                                                                uint32_t patch, uint8_t* channel)
{
    return get(mixer, generator, patch, &settings::channel, channel);
}

velmo_result velmo_sfz_player_generator_set_patch_input_port(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                             uint16_t port)
{
    return visit_patch(mixer, generator, patch, true,
                       [&](velmo_sfz_patch* found)
                       { velmo_sfz_patch_set_input(found, port, found->settings.channel); });
}

velmo_result velmo_sfz_player_generator_get_patch_input_port(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                             uint16_t* port)
{
    return get(mixer, generator, patch, &settings::port, port);
}

velmo_result velmo_sfz_player_generator_set_patch_state(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                        uint32_t state)
{
    return set(mixer, generator, patch, &settings::state, state);
}

velmo_result velmo_sfz_player_generator_get_patch_state(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                        uint32_t* state)
{
    return get(mixer, generator, patch, &settings::state, state);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_volume(velmo_mixer* mixer, const char* generator,
                                                               uint32_t patch, double decibels)
{
    if (velmo_mixer_is_busy_rendering(mixer))
        return velmo_error_forbidden;
    return set(mixer, generator, patch, &settings::volume, decibels, gain_range.contains(decibels));
}

velmo_result velmo_sfz_player_generator_get_patch_volume(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                         double* decibels)
{
    return get(mixer, generator, patch, &settings::volume, decibels);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_pan(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                            double pan)
{
    return set(mixer, generator, patch, &settings::pan, pan, pan_range.contains(pan));
}

velmo_result velmo_sfz_player_generator_get_patch_pan(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                      double* pan)
{
    return get(mixer, generator, patch, &settings::pan, pan);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_tune(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                             double cents)
{
    const auto store = [&](velmo_sfz_patch* found)
    {
        found->settings.tune = cents;
        found->settings.tuning_factor = std::exp2(-cents / 1200);
    };
    return visit_patch(mixer, generator, patch, tune_range.contains(cents), store);
}

velmo_result velmo_sfz_player_generator_get_patch_tune(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                       double* cents)
{
    return get(mixer, generator, patch, &settings::tune, cents);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_dynamics_expansion(velmo_mixer* mixer, const char* generator,
                                                                           uint32_t patch, double decibels)
{
    return set(mixer, generator, patch, &settings::dynamics_expansion, decibels, gain_range.contains(decibels));
}

velmo_result velmo_sfz_player_generator_get_patch_dynamics_expansion(velmo_mixer* mixer, const char* generator,
                                                                     uint32_t patch, double* decibels)
{
    return get(mixer, generator, patch, &settings::dynamics_expansion, decibels);
}

velmo_result velmo_sfz_player_generator_set_patch_dynamics_expansion_controller(velmo_mixer* mixer,
                                                                                const char* generator, uint32_t patch,
                                                                                int8_t controller)
{
    return set(mixer, generator, patch, &settings::dynamics_expansion_controller, controller, controller >= -1);
}

velmo_result velmo_sfz_player_generator_get_patch_dynamics_expansion_controller(velmo_mixer* mixer,
                                                                                const char* generator, uint32_t patch,
                                                                                int8_t* controller)
{
    return get(mixer, generator, patch, &settings::dynamics_expansion_controller, controller);
}

velmo_result velmo_sfz_player_generator_set_patch_destination_bus(velmo_mixer* mixer, const char* generator,
                                                                  uint32_t patch, const char* bus)
{
    const auto route = [&](velmo_sfz_patch* found)
    {
        const uint32_t position = velmo_mixer_find_bus_by_name(mixer, bus);
        if (position == 0)
            return velmo_error_busnotfound;
        const bool is_own = position == velmo_mixer_find_generator_bus_by_name(mixer, generator);
        found->settings.destination_bus = is_own ? 0 : position;
        return velmo_success;
    };
    return velmo_sfz_with_locked_patch(mixer, generator, patch, route);
}

velmo_result velmo_mixer_sfz_player_generator_get_patch_destination_bus(velmo_mixer* mixer, const char* generator,
                                                                        uint32_t patch, char* bus)
{
    const auto name_bus = [&](const velmo_sfz_patch* found)
    {
        const uint32_t destination = found->settings.destination_bus;
        const uint32_t position = destination ? destination : velmo_mixer_find_generator_bus_by_name(mixer, generator);
        return velmo_mixer_get_bus_name(mixer, position - 1, bus);
    };
    return velmo_sfz_with_patch(mixer, generator, patch, name_bus);
}

velmo_result velmo_sfz_player_generator_set_patch_soft_voice_limit(velmo_mixer* mixer, const char* generator,
                                                                   uint32_t patch, uint32_t limit)
{
    return set(mixer, generator, patch, &settings::soft_voice_limit, limit);
}

velmo_result velmo_sfz_player_generator_get_patch_soft_voice_limit(velmo_mixer* mixer, const char* generator,
                                                                   uint32_t patch, uint32_t* limit)
{
    return get(mixer, generator, patch, &settings::soft_voice_limit, limit);
}

velmo_result velmo_sfz_player_generator_set_patch_hard_voice_limit(velmo_mixer* mixer, const char* generator,
                                                                   uint32_t patch, uint32_t limit)
{
    return set(mixer, generator, patch, &settings::hard_voice_limit, limit);
}

velmo_result velmo_sfz_player_generator_get_patch_hard_voice_limit(velmo_mixer* mixer, const char* generator,
                                                                   uint32_t patch, uint32_t* limit)
{
    return get(mixer, generator, patch, &settings::hard_voice_limit, limit);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_soft_voice_fade_out_time(velmo_mixer* mixer,
                                                                                 const char* generator, uint32_t patch,
                                                                                 double seconds)
{
    return set(mixer, generator, patch, &settings::soft_voice_fade_out_time, seconds, time_range.contains(seconds));
}

velmo_result velmo_sfz_player_generator_get_patch_soft_voice_fade_out_time(velmo_mixer* mixer, const char* generator,
                                                                           uint32_t patch, double* seconds)
{
    return get(mixer, generator, patch, &settings::soft_voice_fade_out_time, seconds);
}

velmo_result velmo_sfz_player_generator_get_patch_greatest_sequence_counter(velmo_mixer* mixer, const char* generator,
                                                                            uint32_t patch, uint8_t* length)
{
    return visit_patch(mixer, generator, patch, length != nullptr,
                       [&](velmo_sfz_patch* found) { *length = found->content.regions.greatest_sequence_length; });
}

velmo_result velmo_sfz_player_generator_set_patch_articulation(velmo_mixer* mixer, const char* generator,
                                                               uint32_t patch, uint32_t articulation)
{
    return set(mixer, generator, patch, &settings::articulation, articulation);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_sequence_counters_reset_time(velmo_mixer* mixer,
                                                                                     const char* generator,
                                                                                     uint32_t patch, double seconds)
{
    return set(mixer, generator, patch, &settings::sequence_counters_reset_time, seconds, time_range.contains(seconds));
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_legato_same_note_release_time(velmo_mixer* mixer,
                                                                                      const char* generator,
                                                                                      uint32_t patch, double seconds)
{
    return set(mixer, generator, patch, &settings::legato_same_note_release_time, seconds,
               time_range.contains(seconds));
}

velmo_result velmo_mixer_sfz_player_generator_get_patch_legato_same_note_release_time(velmo_mixer* mixer,
                                                                                      const char* generator,
                                                                                      uint32_t patch, double* seconds)
{
    return get(mixer, generator, patch, &settings::legato_same_note_release_time, seconds);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_legato_release_volume_range(velmo_mixer* mixer,
                                                                                    const char* generator,
                                                                                    uint32_t patch, double decibels)
{
    return set(mixer, generator, patch, &settings::legato_release_volume_range, decibels,
               decibels >= 0 && gain_range.contains(-decibels));
}

velmo_result velmo_mixer_sfz_player_generator_get_patch_legato_release_volume_range(velmo_mixer* mixer,
                                                                                    const char* generator,
                                                                                    uint32_t patch, double* decibels)
{
    return get(mixer, generator, patch, &settings::legato_release_volume_range, decibels);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_legato_configuration(velmo_mixer* mixer, const char* generator,
                                                                             uint32_t patch, double amplitude_low,
                                                                             double amplitude_high, double offset_low,
                                                                             double offset_high)
{
    const bool is_valid = time_range.contains(amplitude_low) && time_range.contains(amplitude_high) &&
                          time_range.contains(offset_low) && time_range.contains(offset_high);
    const auto store = [&](velmo_sfz_patch* found)
    {
        found->settings.legato_amplitude_time = {amplitude_low, amplitude_high};
        found->settings.legato_offset_time = {offset_low, offset_high};
    };
    return visit_patch(mixer, generator, patch, is_valid, store);
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_zone(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                             velmo_sfz_zone zone)
{
    return set(mixer, generator, patch, &settings::zone, zone, zone.controller >= -1);
}

velmo_result velmo_sfz_player_generator_set_patch_cluster(velmo_mixer* mixer, const char* generator, uint32_t patch,
                                                          uint32_t cluster)
{
    const auto join = [&](velmo_sfz_patch* found)
    {
        if (cluster > found->player->clusters.size)
            return velmo_error_invalidinput;
        found->settings.cluster = cluster;
        return velmo_success;
    };
    return velmo_sfz_with_locked_patch(mixer, generator, patch, join);
}
