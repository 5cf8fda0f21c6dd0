// Turns recordings into the player's own sample files.
#pragma once

#include <filesystem>
#include <string>

namespace archivetool
{

/// Whether the name is that of a Wave or FLAC file.
bool isSampleFile(const std::filesystem::path& path);
/// Whether it is that of an Ogg file, which would only grow.
bool isOggFile(const std::filesystem::path& path);

/// The bytes of the ".qvsound". Samples of up to 16 bits get 16, and all others 24. Throws errors that name the file.
std::string convertToQvSound(const std::filesystem::path& path);

} // namespace archivetool
