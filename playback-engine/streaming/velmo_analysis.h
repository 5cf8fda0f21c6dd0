// Finds the length and the silent stretches of an audio file.
#pragma once

#include "velmo.h"

struct velmo_audio_file;

/// Replaces the file's `silent_sections` by the stretches longer than the minimum. The caller holds the mixer lock;
/// `progress` may be null. Errors: forbidden (the file is open), usercancelled, and those of reading.
[[nodiscard]] velmo_result velmo_audio_file_analyze(velmo_audio_file* file, bool detect_silence,
                                                    uint32_t min_milliseconds, velmo_progress_callback progress,
                                                    void* user_data);
