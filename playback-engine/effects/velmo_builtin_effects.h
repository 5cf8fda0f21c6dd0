// The effects that every mixer offers. They support sample rates from 8000 to 192000 Hz and 1 to 16 channels. They
// limit the values of their parameters to the allowed range, but refuse infinity and NaN.
#pragma once

#include "velmo_tables.h"

extern const velmo_custom_effect velmo_volume_effect;
extern const velmo_custom_effect velmo_reverb_effect;
extern const velmo_custom_effect velmo_compressor_effect;
extern const velmo_custom_effect velmo_balance_effect;
extern const velmo_custom_effect velmo_filter_effect;
extern const velmo_custom_effect velmo_equalizer_effect;

/// All built-in effects, in the order in which a new mixer registers them.
inline constexpr const velmo_custom_effect* velmo_builtin_effects[] = {
    &velmo_volume_effect,  &velmo_reverb_effect, &velmo_compressor_effect,
    &velmo_balance_effect, &velmo_filter_effect, &velmo_equalizer_effect,
};
