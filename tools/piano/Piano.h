// "grandpiano", the demonstration instrument, as plain content.
//
// The articulation "velocity" switches between six layers by how hard a key is struck, and "wheel" crossfades between
// them on the modulation wheel. The position CLOSE holds the recordings, unchanged; ROOM plays CLOSE's files.

#pragma once

#include "Survey.h"

namespace piano
{

/// Writes below `root`/grandpiano, and answers with the path of each position's ".qvmf". `modules` is the folder
/// "node_modules" with the packages. Throws every failure, and has written nothing if a recording is at fault.
std::vector<std::string> writePiano(const std::filesystem::path& modules, const std::filesystem::path& root,
                                    Range keys = allKeys);

} // namespace piano
