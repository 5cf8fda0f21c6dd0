// From an SFZ text to sections. Any thread; no lock is needed.
#pragma once

#include "sfz/velmo_sfz_file.h"
#include "velmo_sfz_editing.h"

#include <cstdint>
#include <string_view>

inline constexpr uint64_t velmo_sfz_max_text_size = 64 * 1024 * 1024;

/// Appends the sections and samples of `text`, which is no larger than `velmo_sfz_max_text_size`, to a file that is
/// being loaded. Errors: invalidinput (`error` says what and where), outofmemory.
[[nodiscard]] velmo_result velmo_sfz_parse(std::string_view text, velmo_sfz_file* file, velmo_sfz_parser_error* error);
