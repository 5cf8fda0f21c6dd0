// The piano's picture in the library: a grand piano from above, without its lid.

#pragma once

#include <string>

namespace piano
{

/// The bytes of a PNG file, twice as large as a collection's tile.
std::string drawPicture();

} // namespace piano
