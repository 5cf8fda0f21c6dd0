// Functions that delete the files of instruments, or check whether they can be deleted. They don't change the library.
// To delete a whole collection, call QvLibrarySeriesModel::deleteCollectionFromDisk().

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

class QvLibraryCollectionModel;

/// Throws `QvFileError` if an instrument of the collection is being installed.
void throwIfInstalling(const QvLibraryCollectionModel& collection);

/// Returns true if samples remain on the disk when the collection is deleted. This happens if a microphone position was
/// imported from a plain ".qvmf" file, because other microphone positions may use the same samples.
bool leavesSamplesOnDisk(const QvLibraryCollectionModel& collection);

/// Returns true if the path leads to a plain ".qvmf" file, and not into a ".qvmeta" archive. If the user deletes a
/// single microphone position that was loaded from a plain file, its files stay on the disk, because other microphone
/// positions may use them too.
bool isPlainFile(const std::string& filePath);

/// Deletes the ".qvmeta" and the ".qvarc" archive of a microphone position. Then deletes their folder and its parent
/// folder if they are empty. Plain ".qvmf" files aren't deleted. Returns the files that couldn't be deleted.
///
/// `filePath` is the path that the library has stored for the position.
[[nodiscard]] std::vector<std::string> deleteMicPositionArchives(const std::string& filePath);

} // namespace Sampler
