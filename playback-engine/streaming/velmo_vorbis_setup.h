// Looks into a Vorbis stream's setup header for what stb_vorbis decodes wrongly, but doesn't tell.
#pragma once

#include <cstdint>
#include <span>

/// Whether any block is decoded in several submaps, as an encoder does to part the low-frequency channel from the
/// others. stb_vorbis has accepted the packet.
bool velmo_vorbis_has_submaps(std::span<const uint8_t> setup, uint8_t channels);
