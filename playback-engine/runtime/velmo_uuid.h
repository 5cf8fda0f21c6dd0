// The identity of an element in a saved project. An element without a UUID gets one when it is first saved.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

using velmo_uuid_bytes = std::array<uint8_t, 16>;
using velmo_uuid = std::optional<velmo_uuid_bytes>;
