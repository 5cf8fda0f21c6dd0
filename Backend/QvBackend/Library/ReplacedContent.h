// Finds content that an import would replace by mistake, because two microphone positions or two articulations have the
// same id.

#pragma once

#include <string>

namespace Sampler
{

class QvLibraryModel;
class QvMicPositionFile;

/// Returns one line of text for each item that an import of this file would replace. There are two cases:
/// - The library already contains the same microphone position, but from another file.
/// - Two articulations or two presets in this file have the same id, so the second one replaces the first.
///
/// The file must be valid.
std::string describeReplacements(const QvLibraryModel& library, const QvMicPositionFile& file);

} // namespace Sampler
