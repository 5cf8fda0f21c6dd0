// The decoder "Ogg Vorbis", over libvorbis. It plays a file's first stream, as far as its pages are whole.
#pragma once

#include "velmo_tables.h"

extern const velmo_decoder velmo_vorbis_decoder;
