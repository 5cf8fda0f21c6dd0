/*
 * Compares ids and paths as text to find out whether a folder belongs to just one microphone
 * position. findVolumeOfOwnFolder() passes the folder of the position's file to
 * findVolumeBasePath(), which cuts off the expected ending. Both ids have to pass isFolderSafeId()
 * before that, so that they can't change the meaning of the path.
 */
#include "QvBackend/Library/OwnFolder.h"

#include "Backend/JSON/JSONNode.h"
#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Library/QvLibraryError.h"
#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"
#include "QvBackend/QvBackendConstants.h"

#include "ArchivePath.h"

#include <filesystem>

namespace Sampler
{

bool isFolderSafeId(const std::string& id)
{
    // An id may contain slashes, so each step between them is checked. "a/../b" is rejected
    // because of its second step.
    const auto isUnsafeFolderName = [](const std::string& step)
    { return step.empty() || step == "." || step == ".." || step.find('\0') != std::string::npos; };
    return std::ranges::none_of(StringUtils::split(securefilesystem::withSlashes(id), "/"), isUnsafeFolderName);
}

std::string readFolderSafeId(const JSONNode& node, const char* key)
{
    auto id = node.getValue<std::string>(key);
    if (!isFolderSafeId(id))
        throw QvLibraryError(
            "Cannot import file.",
            StringUtils::concat("Field '", key, "' contains an id that can't be used as a folder name."));
    return id;
}

std::optional<std::string> findVolumeBasePath(const std::string& folder, const char* area,
                                              const std::string& instrumentId, const std::string& micPositionId)
{
    // ends_with() compares plain text, so steps such as ".." have to be resolved before:
    // "/X/Other/../Content/i/p" becomes "/X/Content/i/p". With the area "Content" and the ids "i"
    // and "p", the ending has 12 characters, and "/X" is returned.
    const auto path = std::filesystem::path(folder).lexically_normal().string();
    const auto ending = StringUtils::concat("/", area, "/", instrumentId, "/", micPositionId);
    if (!isFolderSafeId(instrumentId) || !isFolderSafeId(micPositionId) || !path.ends_with(ending))
        return std::nullopt;
    return path.substr(0, path.size() - ending.size());
}

std::optional<std::string> findVolumeOfOwnFolder(const std::string& instrumentId,
                                                 const QvLibraryMicPositionModel& micPosition)
{
    using namespace QvBackendConstants::Files;
    const std::filesystem::path file = getFileOnDisk(micPosition.filePath.get());
    auto volume = findVolumeBasePath(file.parent_path(), CONTENT_DIRECTORY_RELPATH, instrumentId, micPosition.id.get());
    // Users may have their own folders with the name "Content". So also check the two folders above, which have the
    // same names on all drives.
    if (volume && !volume->ends_with(StringUtils::concat("/", EXTRA_DRIVE_CONTENT_RELPATH)))
        volume.reset();
    return volume;
}

} // namespace Sampler
