// Finds content that an import would replace by mistake, because two microphone positions or two articulations have the
// same id.

#pragma once

#include <string>

namespace Sampler
{

class QvLibraryModel;
class QvMicPositionFile;

/// Returns one line for each item that would be replaced if the file was imported. This can be another file of the same
/// microphone position, or an articulation or preset with the same id as a later one in this file. The file must be
/// valid.
std::string describeReplacements(const QvLibraryModel& library, const QvMicPositionFile& file);

} // namespace Sampler
