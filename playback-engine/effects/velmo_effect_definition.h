// Makes it easier to write the built-in effects. An effect only defines its parameters and its processing functions.
// `velmo_make_effect` turns this definition into a `velmo_custom_effect`.
#pragma once

#include "runtime/velmo_memory.h"
#include "velmo.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>

struct velmo_parameter_definition
{
    const char* name = "";
    const char* unit = "";
    double minimum = 0.0;
    double maximum = 0.0;
    double initial = 0.0;
    /// If there are options, the value of the parameter is the index of an option. Otherwise, it can be any number from
    /// `minimum` to `maximum`.
    std::span<const char* const> options = {};
};

/// Each built-in effect has a member `settings` of this type in its instance structure.
template <size_t ParameterCount>
struct velmo_effect_settings
{
    double values[ParameterCount]; ///< Always finite and within the ranges of the parameters.
    double sample_rate;
    uint8_t channels;
};

inline constexpr const char* velmo_effect_single_input[] = {"Input"};

/// Defines an effect. `Instance` is the structure that contains the state of the effect. New instances are filled with
/// zeros.
template <typename Instance>
struct velmo_effect_definition
{
    using instance = Instance;

    std::string_view name;
    std::span<const velmo_parameter_definition> parameters;
    std::span<const char* const> inputs = velmo_effect_single_input;
    bool reports_silence = true; ///< True if the mixer can skip the effect while its inputs are silent.
    /// Called when a parameter has changed. Calculates the values that `process` needs. Also called once for each
    /// parameter of a new instance.
    void (*update)(Instance* effect, uint8_t parameter);
    void (*process)(Instance* effect, const float* const* inputs, uint32_t frames, float* output);
    void (*reset)(Instance* effect) = [](Instance*) {};
    /// Called before the first `update`. Returns false if memory runs out. In this case, it must free everything that
    /// it has allocated.
    bool (*initialize)(Instance* effect, const velmo_memory_functions* memory) = [](auto...) { return true; };
    void (*destroy)(Instance* effect, const velmo_memory_functions* memory) = [](auto...) {};
};

// These functions are the same for all built-in effects.
void velmo_effect_write_text(const char* text, char* out);
bool velmo_effect_versions_compatible(uint32_t version, void* user_data);
bool velmo_effect_supports_sample_rate(uint32_t rate, void* user_data);
bool velmo_effect_supports_channels(uint8_t channels, void* user_data);
uint32_t velmo_effect_get_latency(void* instance, void* user_data);

velmo_parameter_type velmo_parameter_get_type(const velmo_parameter_definition& parameter);
velmo_effect_parameter velmo_parameter_from_number(const velmo_parameter_definition& parameter, double number);

/// Converts a value to a number within the range of the parameter. Returns false and doesn't change `number` if the
/// value has the wrong type or isn't finite.
[[nodiscard]] bool velmo_parameter_to_number(const velmo_parameter_definition& parameter, velmo_effect_parameter value,
                                             double* number);

template <const auto& Definition>
struct velmo_effect_functions
{
    using instance = typename std::remove_cvref_t<decltype(Definition)>::instance;

    /// If the index is invalid, returns a parameter without a name, and with an empty range.
    static velmo_parameter_definition parameter(uint8_t index)
    {
        return index < Definition.parameters.size() ? Definition.parameters[index] : velmo_parameter_definition{};
    }

    static void get_parameter_name(uint8_t index, char* out) { velmo_effect_write_text(parameter(index).name, out); }
    static void get_unit_label(uint8_t index, char* out) { velmo_effect_write_text(parameter(index).unit, out); }
    static velmo_parameter_type get_parameter_type(uint8_t index) { return velmo_parameter_get_type(parameter(index)); }

    template <typename Number>
    static void get_range(uint8_t index, Number* minimum, Number* maximum)
    {
        *minimum = static_cast<Number>(parameter(index).minimum);
        *maximum = static_cast<Number>(parameter(index).maximum);
    }

    static void get_option_name(uint8_t index, int32_t option, char* out)
    {
        const auto options = parameter(index).options;
        velmo_effect_write_text(option >= 0 && option < std::ssize(options) ? options[option] : "", out);
    }

    static void get_input_name(uint8_t input, char* out)
    {
        velmo_effect_write_text(input < Definition.inputs.size() ? Definition.inputs[input] : "", out);
    }

    static void* create_instance(uint32_t, uint32_t sample_rate, uint8_t channels, const velmo_memory_functions* memory,
                                 void*)
    {
        if (!velmo_effect_supports_sample_rate(sample_rate, nullptr) ||
            !velmo_effect_supports_channels(channels, nullptr))
            return nullptr;
        auto* effect = velmo_allocate_zeroed<instance>(memory);
        if (!effect)
            return nullptr;

        effect->settings.sample_rate = sample_rate;
        effect->settings.channels = channels;
        std::ranges::transform(Definition.parameters, effect->settings.values, &velmo_parameter_definition::initial);
        if (!Definition.initialize(effect, memory))
        {
            velmo_deallocate(memory, effect);
            return nullptr;
        }
        for (uint8_t index = 0; index < Definition.parameters.size(); ++index)
            Definition.update(effect, index);
        return effect;
    }

    static void free_instance(void* effect, const velmo_memory_functions* memory, void*)
    {
        Definition.destroy(static_cast<instance*>(effect), memory);
        velmo_deallocate(memory, effect);
    }

    static bool get_parameter(void* effect, uint8_t index, velmo_effect_parameter* out, void*)
    {
        if (index >= Definition.parameters.size())
            return false;
        *out = velmo_parameter_from_number(parameter(index), static_cast<instance*>(effect)->settings.values[index]);
        return true;
    }

    static bool set_parameter(void* opaque, uint8_t index, velmo_effect_parameter value, void*)
    {
        auto* effect = static_cast<instance*>(opaque);
        if (index >= Definition.parameters.size() ||
            !velmo_parameter_to_number(parameter(index), value, &effect->settings.values[index]))
            return false;
        Definition.update(effect, index);
        return true;
    }

    static void process(void* effect, const float* const* inputs, uint16_t frames, float* output, void*)
    {
        Definition.process(static_cast<instance*>(effect), inputs, frames, output);
    }

    static bool is_silent(void*, void*) { return Definition.reports_silence; }

    static void reset_processing_state(void* effect, void*) { Definition.reset(static_cast<instance*>(effect)); }
};

template <const auto& Definition>
constexpr velmo_custom_effect velmo_make_effect()
{
    using functions = velmo_effect_functions<Definition>;
    velmo_custom_effect effect{.info = {.version = 1,
                                        .versions_compatible = velmo_effect_versions_compatible,
                                        .parameter_count = static_cast<uint8_t>(Definition.parameters.size()),
                                        .get_parameter_descriptive_name = functions::get_parameter_name,
                                        .get_parameter_value_unit_label = functions::get_unit_label,
                                        .get_parameter_type = functions::get_parameter_type,
                                        .get_double_parameter_range = functions::get_range,
                                        .get_int32_parameter_range = functions::get_range,
                                        .get_int32_option_parameter_descriptive_name = functions::get_option_name,
                                        .input_count = static_cast<uint8_t>(Definition.inputs.size()),
                                        .get_input_descriptive_name = functions::get_input_name,
                                        .supports_sample_rate = velmo_effect_supports_sample_rate,
                                        .supports_channels = velmo_effect_supports_channels},
                               .create_instance = functions::create_instance,
                               .get_parameter = functions::get_parameter,
                               .set_parameter = functions::set_parameter,
                               .process = functions::process,
                               .is_silent = functions::is_silent,
                               .reset_processing_state = functions::reset_processing_state,
                               .get_latency = velmo_effect_get_latency,
                               .free_instance = functions::free_instance};
    std::ranges::copy(Definition.name, effect.info.name);
    return effect;
}

/// Copies the input to the output, unless both are the same buffer. For effects that process the output in place.
inline void velmo_effect_pass_through(const float* input, uint32_t samples, float* output)
{
    if (input != output)
        std::copy_n(input, samples, output);
}
