// Eight bars that show the piano: a tune over broken chords, pedalled, that swells and dies away.

#pragma once

#include <filesystem>

namespace piano
{

/// Writes a standard MIDI file, or throws.
void writePhrase(const std::filesystem::path& file);

} // namespace piano
