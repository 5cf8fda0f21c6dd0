// Reports of files that cannot be opened, read or parsed. Any thread, with or without the mixer lock; the callback
// runs on the thread that found the failure.
#pragma once

#include "velmo_result.h"

#include <initializer_list>

struct velmo_mixer;

/// Sends the parts that aren't null as one message. Nothing is sent without a callback or without memory.
void velmo_mixer_invoke_diagnostics_callback(velmo_mixer* mixer, velmo_result code,
                                             std::initializer_list<const char*> parts);

/// Sends `prefix`, which ends in a blank, the path in quotation marks and a full stop.
void velmo_mixer_report_file_failure(velmo_mixer* mixer, velmo_result code, const char* prefix, const char* path);
