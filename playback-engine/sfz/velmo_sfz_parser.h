// Divides an SFZ text into sections. Each group and each region is a section. Can be called on any thread without a
// lock.
#pragma once

#include "sfz/velmo_sfz_file.h"
#include "velmo_sfz_editing.h"

#include <cstdint>
#include <string_view>

inline constexpr uint64_t velmo_sfz_max_text_size = 64 * 1024 * 1024;

/// Parses `text`, and appends its sections and samples to `file`. No other thread may use `file` during this time.
/// `text` must not be larger than `velmo_sfz_max_text_size`. Errors: invalidinput (`error` receives the kind and the
/// position of the mistake), outofmemory.
[[nodiscard]] velmo_result velmo_sfz_parse(std::string_view text, velmo_sfz_file* file, velmo_sfz_parser_error* error);
