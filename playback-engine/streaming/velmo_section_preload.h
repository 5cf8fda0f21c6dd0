// Keeps a section of an audio file in memory, as decoded pages or as the byte pages that decoding it takes.
#pragma once

#include "velmo_result.h"

#include <cstdint>

struct velmo_audio_file;

/// Any thread that may wait for the disk. The caller keeps the file from being removed, and the caches that the flags
/// ask for are configured. What is preloaded already isn't kept twice; the section ends with the file.
[[nodiscard]] velmo_result velmo_audio_file_preload_section(velmo_audio_file* file, uint32_t start_frame,
                                                            uint32_t flags, double seconds);
