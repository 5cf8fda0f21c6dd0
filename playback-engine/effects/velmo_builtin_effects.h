// The effects that every mixer has. They run at 8000 to 192000 Hz with 1 to 16 channels, refuse values that are not
// finite and keep all others within the parameter's range. Their texts fit into 32 bytes.
#pragma once

#include "velmo_tables.h"

extern const velmo_custom_effect velmo_volume_effect;
extern const velmo_custom_effect velmo_reverb_effect;
extern const velmo_custom_effect velmo_compressor_effect;
extern const velmo_custom_effect velmo_balance_effect;
extern const velmo_custom_effect velmo_filter_effect;
extern const velmo_custom_effect velmo_equalizer_effect;

/// In the order of their registration.
inline constexpr const velmo_custom_effect* velmo_builtin_effects[] = {
    &velmo_volume_effect,  &velmo_reverb_effect, &velmo_compressor_effect,
    &velmo_balance_effect, &velmo_filter_effect, &velmo_equalizer_effect,
};
