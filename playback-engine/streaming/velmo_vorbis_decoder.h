// The "Ogg Vorbis" decoder, which uses libvorbis. If a file contains several streams, it plays the first one. If a file
// is damaged, it plays the part before the damage.
#pragma once

#include "velmo_tables.h"

extern const velmo_decoder velmo_vorbis_decoder;
