/*
 * Contains the functions of the built-in effects that don't depend on the instance type. The
 * templates in the header put some of them directly into the effect table and call the others.
 * Instances store each parameter as a double, and the last two functions convert between these
 * numbers and typed values.
 */
#include "effects/velmo_effect_definition.h"

#include <cmath>

void velmo_effect_write_text(const char* text, char* out)
{
    // Leaves room for the final zero and cuts off longer texts. `out` must have space for
    // `velmo_name_capacity` characters.
    const std::string_view fitting = std::string_view(text).substr(0, velmo_name_capacity - 1);
    *std::ranges::copy(fitting, out).out = '\0';
}

bool velmo_effect_versions_compatible(uint32_t, void*)
{
    return true;
}

bool velmo_effect_supports_sample_rate(uint32_t rate, void*)
{
    return rate >= velmo_min_sample_rate && rate <= velmo_max_sample_rate;
}

bool velmo_effect_supports_channels(uint8_t channels, void*)
{
    return channels >= 1 && channels <= velmo_max_channels;
}

uint32_t velmo_effect_get_latency(void*, void*)
{
    return 0;
}

velmo_parameter_type velmo_parameter_get_type(const velmo_parameter_definition& parameter)
{
    return parameter.options.empty() ? velmo_parameter_type_double : velmo_parameter_type_int32;
}

velmo_effect_parameter velmo_parameter_from_number(const velmo_parameter_definition& parameter, double number)
{
    return parameter.options.empty() ? velmo_double_parameter(number)
                                     : velmo_int32_parameter(static_cast<int32_t>(number));
}

bool velmo_parameter_to_number(const velmo_parameter_definition& parameter, velmo_effect_parameter value,
                               double* number)
{
    if (value.type != velmo_parameter_get_type(parameter))
        return false;
    const double wanted = value.type == velmo_parameter_type_double ? value.value.as_double : value.value.as_int32;
    // This must come before the clamp, which would turn infinity into a limit and let NaN through.
    if (!std::isfinite(wanted))
        return false;
    *number = std::clamp(wanted, parameter.minimum, parameter.maximum);
    return true;
}
