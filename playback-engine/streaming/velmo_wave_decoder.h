// The decoder "Wave": RIFF files of 8 to 32-bit integers or 32 and 64-bit floats, also in the extensible form.
// A file that ends before its data chunk does plays as far as it goes.
#pragma once

#include "velmo_tables.h"

extern const velmo_decoder velmo_wave_decoder;
