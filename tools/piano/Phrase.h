// A short piece of music that demonstrates the piano.

#pragma once

#include <filesystem>

namespace piano
{

/// Writes a standard MIDI file. Throws an exception if this fails.
void writePhrase(const std::filesystem::path& file);

} // namespace piano
