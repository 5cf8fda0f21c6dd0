// What a merged position's files are called, and where they lie. Nothing here touches the disk.

#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace Sampler::MicMerging
{

/// What the name of a new position may be made of.
inline constexpr std::string_view micNameCharacters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_& +'";
/// Stands between a file's prefix and its position's title.
inline constexpr std::string_view micNameSeparator = " - ";

// The name in small and in capital letters.
std::string makeMicPositionId(const std::string& micName);
std::string makeMicPositionTitle(const std::string& micName);

struct DestinationMicPositionFilePaths
{
    std::filesystem::path micPositionDirectory, sampleArchivePath, metadataArchivePath;
    /// Inside the metadata archive.
    std::filesystem::path micPositionFilePath;
};

/// "Violins" and "Close Mix" give `instrumentRoot`/close mix/Violins - CLOSE MIX.qvarc and so on. What the instrument's
/// name holds that would break a path or an SFZ text becomes "_".
DestinationMicPositionFilePaths determineMicPositionFiles(const std::string& instrumentName, const std::string& micName,
                                                          const std::filesystem::path& instrumentRoot);

/// The same files in another folder.
DestinationMicPositionFilePaths moveInto(const std::filesystem::path& folder,
                                         const DestinationMicPositionFilePaths& paths);

// These four answer an empty path for one that runs through no ".qvmeta".

/// Up to and including the first ".qvmeta".
std::filesystem::path getPathToQvmetaFile(const std::filesystem::path& path);
/// What follows it.
std::filesystem::path removePrefixToQvmetaFile(const std::filesystem::path& path);
/// The sample archive beside it.
std::filesystem::path micPositionFilePathToQvarcFile(const std::filesystem::path& path);
/// The folder above the position's own.
std::filesystem::path instrumentRootFromMicPositionFilePath(const std::filesystem::path& path);

// Paths as content writes them, with either kind of separator. A file name that isn't a prefix, " - ", a position's
// title and the extension throws.

/// "..\Vln.1 - Sus - Close.qvsound" has the prefix "Vln.1 - Sus".
std::string findSampleFilePrefix(const std::string& samplePath);
std::string calculatePatchfilePrefix(const std::string& patchPath);

std::string makeSampleFilename(const std::string& prefix, const std::string& micName);
/// Keeps the folder.
std::string renamePatchFile(const std::string& patchPath, const std::string& micName);

std::filesystem::path determineNewPatchFilenameInsideQvmetaFile(const std::string& sourcePatchPath,
                                                                const std::string& micName);

/// The "sample" value that leads from the patch, given by its path inside the new ".qvmeta", to the new sample.
std::string remapSampleFilename(const std::string& sample, const std::filesystem::path& patchPathInside,
                                const std::filesystem::path& sampleArchivePath, const std::string& micName);

/// `written` as seen from the folder.
std::filesystem::path resolveContentPath(const std::filesystem::path& folder, const std::string& written);

} // namespace Sampler::MicMerging
