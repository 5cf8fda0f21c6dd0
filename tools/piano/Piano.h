// "grandpiano", the demonstration instrument, as packed content whose positions can be merged.
//
// The articulation "velocity" switches between six layers by how hard a key is struck, and "wheel" crossfades between
// them on the modulation wheel. Both positions are rendered from the same recordings.

#pragma once

#include "Survey.h"

namespace piano
{

/// What writePiano() writes, seen from its `root`.
std::vector<std::string> listPianoFiles();

/// Works on all cores, and answers with the path of each position's ".qvmf". `modules` is the folder "node_modules"
/// with the packages. Throws every failure, and has written nothing if a recording is at fault.
std::vector<std::string> writePiano(const std::filesystem::path& modules, const std::filesystem::path& root,
                                    Range keys = allKeys);

/// Enters what writePiano() has written into the user's library, with its picture. Throws every failure, and changes
/// nothing while another process has the library.
void installPiano(const std::filesystem::path& root);

} // namespace piano
