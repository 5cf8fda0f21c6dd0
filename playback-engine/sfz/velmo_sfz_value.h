// The values of opcodes as they are written: numbers, note names and keywords.
#pragma once

#include "sfz/velmo_sfz_opcode_index.h"
#include "velmo_sfz_editing.h"

#include <string_view>

/// Whether `text` is `word`, which is given in lower case, in any case.
bool velmo_sfz_is_word(std::string_view text, std::string_view word);

/// Reads the value of any opcode but `sample`, and checks its range. A fraction is rounded unless the opcode is real.
[[nodiscard]] velmo_sfz_parser_error_type velmo_sfz_parse_value(velmo_sfz_opcode_index opcode, std::string_view text,
                                                                double* value);
