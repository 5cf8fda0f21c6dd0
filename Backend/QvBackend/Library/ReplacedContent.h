// Names what gets lost when microphone positions or their articulations share an id.

#pragma once

#include <string>

namespace Sampler
{

class QvLibraryModel;
class QvMicPositionFile;

/// What importing the valid file would replace, a line for each: another file of the same position that is still on
/// disk, and articulations and presets of the file itself.
std::string describeReplacements(const QvLibraryModel& library, const QvMicPositionFile& file);

} // namespace Sampler
