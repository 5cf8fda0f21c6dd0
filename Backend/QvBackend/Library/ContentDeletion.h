// What deleting content needs besides QvLibrarySeriesModel::deleteCollectionFromDisk(). No model is changed here.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

class QvLibraryCollectionModel;

/// Throws `QvFileError` while one of its instruments is being installed.
void requireNothingInstalling(const QvLibraryCollectionModel& collection);

/// Whether deleting the collection leaves samples: other files may use those of a plain ".qvmf", so they go only with
/// one of the player's own folders.
bool leavesSamples(const QvLibraryCollectionModel& collection);

/// Whether deleting just this position leaves all its files: a plain ".qvmf" stays, with what it may share with others.
bool isPlainFile(const std::string& filePath);

/// Deletes the ".qvmeta" and the ".qvarc" of a position's "filePath", and then their folder and the one above if they
/// are empty. A plain ".qvmf" stays. Answers with the files that the system refused to delete.
[[nodiscard]] std::vector<std::string> deleteMicPositionArchives(const std::string& filePath);

} // namespace Sampler
