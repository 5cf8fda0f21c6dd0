// The functions that read local files. Mixers use them by default.
#pragma once

#include "velmo_tables.h"

extern const velmo_data_reader_functions velmo_file_reader_functions;
