// These functions report errors to the mixer's diagnostics callback, for example if a file can't be read. They can be
// called on any thread, with or without the mixer lock. They call the callback on the same thread.
#pragma once

#include "velmo_result.h"

#include <initializer_list>

struct velmo_mixer;

/// Joins `parts` into one message and passes it to the callback. Parts that are null are ignored. Does nothing if there
/// is no callback, or if there isn't enough memory.
void velmo_mixer_invoke_diagnostics_callback(velmo_mixer* mixer, velmo_result code,
                                             std::initializer_list<const char*> parts);

/// Reports a message that consists of `prefix`, the path in quotation marks, and a full stop. `prefix` must end with a
/// space.
void velmo_mixer_report_file_failure(velmo_mixer* mixer, velmo_result code, const char* prefix, const char* path);
