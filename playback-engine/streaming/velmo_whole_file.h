// A small file that is read in one piece. Any thread that may wait for the disk.
#pragma once

#include "runtime/velmo_vector.h"

struct velmo_whole_file
{
    const char* path; ///< Resolved. It lies in `path_buffer`, or is the name that was given.
    velmo_vector<char> path_buffer;
    velmo_vector<char> bytes;
};

/// Failures are reported in messages that call the file `kind`, such as "MIDI file ". Destroy the record all the same.
/// Errors: those of `velmo_mixer_construct_reader`, invalidinput (it is empty), reading, outofmemory.
[[nodiscard]] velmo_result velmo_whole_file_read(velmo_whole_file* file, velmo_mixer* mixer, const char* name,
                                                 const char* kind);
void velmo_whole_file_destroy(velmo_whole_file* file);
