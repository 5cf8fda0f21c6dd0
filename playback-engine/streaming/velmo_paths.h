// How a file name becomes a path. The base path never changes after initialisation, so none of this needs a lock.
#pragma once

struct velmo_mixer;
template <typename T>
struct velmo_vector;

/// Null when there is none.
const char* velmo_mixer_get_base_path(const velmo_mixer* mixer);

/// Turns backslashes into slashes and removes ".", ".." and doubled slashes behind a leading run such as "../".
/// The result is `text` itself or lies in `buffer`; null when that cannot grow.
[[nodiscard]] const char* velmo_mixer_postprocess_path(const char* text, velmo_vector<char>* buffer);

/// The same, after putting the base path in front of a relative name. `name` must not lie in `buffer`.
[[nodiscard]] const char* velmo_mixer_resolve_path(const velmo_mixer* mixer, const char* name,
                                                   velmo_vector<char>* buffer);
