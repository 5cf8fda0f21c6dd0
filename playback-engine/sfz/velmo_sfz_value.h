// Converts the values of SFZ opcodes from text. They can be numbers, note names or keywords.
#pragma once

#include "sfz/velmo_sfz_opcode_index.h"
#include "velmo_sfz_editing.h"

#include <string_view>

/// Returns true if both texts are equal. `text` can be in upper or lower case, but `word` must be in lower case.
bool velmo_sfz_is_word(std::string_view text, std::string_view word);

/// Converts `text` to a value for this opcode, and checks that the opcode allows it. If the opcode needs a whole
/// number, rounds the value. Can't be used for `sample`, whose value is a file name.
[[nodiscard]] velmo_sfz_parser_error_type velmo_sfz_parse_value(velmo_sfz_opcode_index opcode, std::string_view text,
                                                                double* value);
