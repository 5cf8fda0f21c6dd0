// The player installs each microphone position into its own folder: "<base folder>/Content/<instrument id>/<position
// id>". Only such a folder may be deleted or replaced as a whole. Imported positions can be in any folder, together
// with other files of the user.

#pragma once

#include <optional>
#include <string>

namespace Sampler
{

class JSONNode;
class QvLibraryMicPositionModel;

/// Returns false if a path with this id could lead to a wrong folder, for example because the id contains "..".
bool isFolderSafeId(const std::string& id);
/// Reads an id from the document. Throws `QvLibraryError` if isFolderSafeId() returns false, and `InvalidJSONPathError`
/// if the key is missing.
std::string readFolderSafeId(const JSONNode& node, const char* key);

/// If the folder ends in "/<area>/<instrument id>/<position id>", returns the path in front of this ending. `area` is
/// "Content" or "Download".
std::optional<std::string> findVolumeBasePath(const std::string& folder, const char* area,
                                              const std::string& instrumentId, const std::string& micPositionId);

/// If the microphone position is installed in its own folder, returns the base folder, which is the part of the path
/// before "/Content". Otherwise, returns an empty result. Only checks the text of `micPosition.filePath`, and doesn't
/// access the disk.
std::optional<std::string> findVolumeOfOwnFolder(const std::string& instrumentId,
                                                 const QvLibraryMicPositionModel& micPosition);

} // namespace Sampler
