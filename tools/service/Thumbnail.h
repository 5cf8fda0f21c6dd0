// Draws the pictures of the collections in the shop.

#pragma once

#include <string>

namespace service
{

/// Returns the content of a PNG file. The colour of the background depends on the id.
std::string drawThumbnail(const std::string& collectionId);

} // namespace service
