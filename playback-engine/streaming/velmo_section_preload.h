// Loads a section of an audio file, which then stays in memory. The section is stored either as decoded frames or as
// the encoded bytes that are needed to decode it.
#pragma once

#include "velmo_result.h"

#include <cstdint>

struct velmo_audio_file;

/// Loads a section of `seconds`, beginning with `start_frame`. If the file is shorter, the section ends with the file.
/// Parts of the section that are already preloaded aren't read again. If `flags` contains `velmo_preload_flag_samples`,
/// decoded frames are stored, otherwise encoded bytes.
///
/// Can be called on any thread that may wait for the disk. The caller must make sure that the file isn't removed in the
/// meantime, and that the caches are configured.
[[nodiscard]] velmo_result velmo_audio_file_preload_section(velmo_audio_file* file, uint32_t start_frame,
                                                            uint32_t flags, double seconds);
