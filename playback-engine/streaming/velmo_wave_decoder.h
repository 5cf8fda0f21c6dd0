// The "Wave" decoder. It supports RIFF files with integer samples of 8 to 32 bits, and with floating-point samples of
// 32 or 64 bits. The header may have the extensible format. If the end of a file is missing, the decoder plays the part
// that exists.
#pragma once

#include "velmo_tables.h"

extern const velmo_decoder velmo_wave_decoder;
