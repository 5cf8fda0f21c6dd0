// Draws the picture that the library shows for the piano: a grand piano from above, without its lid.

#pragma once

#include <string>

namespace piano
{

/// Returns the content of a PNG file. The image is twice as large as the tile of a collection in the library.
std::string drawPicture();

} // namespace piano
