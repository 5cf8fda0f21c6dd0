// A position's own folder, "<base folder>/Content/<instrument id>/<position id>": the only one that the player replaces
// or deletes whole. Imported content may lie anywhere, among the user's other files.

#pragma once

#include <optional>
#include <string>

namespace Sampler
{

class JSONNode;
class QvLibraryMicPositionModel;

/// Whether a path that ends in this id stays below its beginning.
bool isFolderSafeId(const std::string& id);
/// Throws `QvLibraryError` for an id that isn't, and the JSON layer's errors.
std::string readFolderSafeId(const JSONNode& node, const char* key);

/// What stands before "/<area>/<instrument id>/<position id>", if the folder ends like that.
std::optional<std::string> findVolumeBasePath(const std::string& folder, const char* area,
                                              const std::string& instrumentId, const std::string& micPositionId);

/// The base folder of its volume, if the position is installed in its own folder. Only its "filePath" tells.
std::optional<std::string> findVolumeOfOwnFolder(const std::string& instrumentId,
                                                 const QvLibraryMicPositionModel& micPosition);

} // namespace Sampler
