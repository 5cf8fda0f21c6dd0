// A parsed SFZ file. Once loaded it never changes, so a playing patch and the detached one that is to replace it share
// it without a lock, and a redeploy neither reads nor parses.
#pragma once

#include "runtime/velmo_vector.h"
#include "sfz/velmo_sfz_section.h"

#include <cstdint>
#include <string_view>

struct velmo_sfz_file
{
    velmo_mixer* mixer;
    uint32_t references;     ///< Changed atomically.
    velmo_vector<char> path; ///< As it was asked for, with its terminator.
    velmo_sfz_section_list sections;
    velmo_vector<char> sample_paths;      ///< One after the other, each with its terminator.
    velmo_vector<uint32_t> sample_starts; ///< Where the path for each value of `sample` begins.
};

/// An empty file for the parser to fill, with one reference; null when memory runs out.
[[nodiscard]] velmo_sfz_file* velmo_sfz_file_create(velmo_mixer* mixer, const char* path);
void velmo_sfz_file_retain(velmo_sfz_file* file);
/// The last one frees the file.
void velmo_sfz_file_release(velmo_sfz_file* file);

/// Appends to `text` the normalised path, with its terminator, of a sample that the file names. False when memory runs
/// out.
[[nodiscard]] bool velmo_sfz_file_locate_sample(const velmo_sfz_file* file, std::string_view name,
                                                velmo_vector<char>* text);

/// For the parser: enters the next sample. False when memory runs out.
[[nodiscard]] bool velmo_sfz_file_add_sample(velmo_sfz_file* file, std::string_view name);
