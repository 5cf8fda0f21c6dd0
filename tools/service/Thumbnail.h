// The pictures of the collections.

#pragma once

#include <string>

namespace service
{

/// The bytes of a PNG: waves on a ground whose colour follows from the id.
std::string drawThumbnail(const std::string& collectionId);

} // namespace service
