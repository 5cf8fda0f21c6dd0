// Creates the names and paths for the files of a merged microphone position. Doesn't access the disk.

#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace Sampler::MicMerging
{

/// The characters that are allowed in the name of a new microphone position.
inline constexpr std::string_view micNameCharacters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_& +'";
/// Separates the title of the microphone position from the rest of the file name.
inline constexpr std::string_view micNameSeparator = " - ";

// The id is the name in lower case, and the title is the name in upper case.
std::string makeMicPositionId(const std::string& micName);
std::string makeMicPositionTitle(const std::string& micName);

struct DestinationMicPositionFilePaths
{
    std::filesystem::path micPositionDirectory, sampleArchivePath, metadataArchivePath;
    /// The path of the ".qvmf" document that describes the microphone position. It is inside the metadata archive.
    std::filesystem::path micPositionFilePath;
};

/// Returns the paths for a new microphone position in the folder `instrumentRoot`. For "Violins" and "Close Mix", for
/// example, the sample archive is "close mix/Violins - CLOSE MIX.qvarc" in this folder.
///
/// If the instrument's name has characters that aren't allowed in paths or SFZ files, they are replaced by "_".
DestinationMicPositionFilePaths determineMicPositionFiles(const std::string& instrumentName, const std::string& micName,
                                                          const std::filesystem::path& instrumentRoot);

/// Returns `paths` with `folder` in place of the old folder. Doesn't move any files.
DestinationMicPositionFilePaths moveInto(const std::filesystem::path& folder,
                                         const DestinationMicPositionFilePaths& paths);

// The next four functions only look at the text of `path`. They return an empty path if it doesn't contain the name of
// a ".qvmeta" archive.

/// Returns the path of the metadata archive: everything up to the first ".qvmeta".
std::filesystem::path getPathToQvmetaFile(const std::filesystem::path& path);
/// Returns the path inside the metadata archive: everything after the first ".qvmeta".
std::filesystem::path removePrefixToQvmetaFile(const std::filesystem::path& path);
/// Returns the path of the sample archive, which is in the same folder as the metadata archive.
std::filesystem::path micPositionFilePathToQvarcFile(const std::filesystem::path& path);
/// Returns the folder that contains the folders of all microphone positions.
std::filesystem::path instrumentRootFromMicPositionFilePath(const std::filesystem::path& path);

// The following functions use paths from instrument files, in which "/" and "\" are both allowed. The file names must
// have the form "Vln.1 - Sus - Close.qvsound", in which "Close" is the title of the microphone position. If a file name
// has another form, an exception is thrown.

/// For "..\Vln.1 - Sus - Close.qvsound", the prefix is "Vln.1 - Sus".
std::string findSampleFilePrefix(const std::string& samplePath);
std::string calculatePatchfilePrefix(const std::string& patchPath);

std::string makeSampleFilename(const std::string& prefix, const std::string& micName);
/// Replaces the title of the microphone position in the file name. The folder stays the same.
std::string renamePatchFile(const std::string& patchPath, const std::string& micName);

std::filesystem::path determineNewPatchFilenameInsideQvmetaFile(const std::string& sourcePatchPath,
                                                                const std::string& micName);

/// Returns the new value of a "sample" opcode, which is the relative path from the patch to the new sample.
/// `patchPathInside` is the path of the patch inside the new ".qvmeta" archive.
std::string remapSampleFilename(const std::string& sample, const std::filesystem::path& patchPathInside,
                                const std::filesystem::path& sampleArchivePath, const std::string& micName);

/// `written` is a path from an SFZ file or a ".qvmf" document. It's relative to `folder`, and may contain "\" instead
/// of "/". Returns the full path.
std::filesystem::path resolveContentPath(const std::filesystem::path& folder, const std::string& written);

} // namespace Sampler::MicMerging
