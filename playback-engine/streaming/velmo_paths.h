// Turns the names of files, as they are written in patches and projects, into paths that can be opened. Relative names
// begin at the mixer's base path. The base path never changes after the initialisation, so these functions need no
// lock.
#pragma once

struct velmo_mixer;
template <typename T>
struct velmo_vector;

/// Returns null if the mixer has no base path.
const char* velmo_mixer_get_base_path(const velmo_mixer* mixer);

/// Turns backslashes into slashes, and resolves ".", ".." and double slashes. Keeps "./" and "../" at the beginning of
/// the path. Returns either `text` itself or the new text, which is in `buffer`. Returns null if there isn't enough
/// memory.
[[nodiscard]] const char* velmo_mixer_postprocess_path(const char* text, velmo_vector<char>* buffer);

/// Like velmo_mixer_postprocess_path, but first adds the base path to the beginning of relative names. `name` must not
/// be in `buffer`, because `buffer` is overwritten.
[[nodiscard]] const char* velmo_mixer_resolve_path(const velmo_mixer* mixer, const char* name,
                                                   velmo_vector<char>* buffer);
