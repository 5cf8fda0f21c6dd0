// Paths that lead into an archive, such as "/x/Violins.qvarc/Long\C3.qvsound". After the name of the archive, both
// slashes and backslashes separate folders. Before it, a backslash is a normal character of a file name.
#pragma once

#include <string>
#include <string_view>

namespace securefilesystem
{

inline constexpr std::string_view metadataExtension = ".qvmeta";
inline constexpr std::string_view samplesExtension = ".qvarc";

struct ArchivePath
{
    std::string file;  ///< The path of the file on disk.
    std::string entry; ///< The path inside the archive. Empty if `file` isn't an archive.

    bool operator==(const ArchivePath&) const = default;
};

/// Replaces backslashes with slashes. Use this for paths that come from the files of instruments.
std::string withSlashes(std::string_view path);

/// Call this before you pass a path to the engine. It replaces backslashes with another character, because the engine
/// would treat them as separators. All functions in this file can read the result.
std::string hideBackslashes(std::string_view path);
/// The opposite of hideBackslashes(). Use this for messages from the engine that contain a path.
std::string showBackslashes(std::string_view text);

/// Call this before you pass the path of an SFZ text in an archive to the engine. `path` must be absolute.
///
/// The SFZ text refers to its samples with paths such as "../../Violins.qvarc/C3.qvsound". When the engine resolves
/// "..", it removes the name of the SFZ text's archive. But normalizePath() needs this name to find the samples of
/// renamed archives. So this function writes the name twice. For example, it changes "/x/a.qvmeta/Patches/b.qv" to
/// "/x|a.qvmeta|../a.qvmeta/Patches/b.qv". Here, "|" stands for a special character that the engine doesn't treat as a
/// slash. So the engine never removes the first "a.qvmeta".
std::string makePathForEngine(std::string_view path);

/// Returns false if the path is empty, or if any operating system would treat it as an absolute path.
bool isRelativePath(std::string_view path);

/// Inside archives, replaces backslashes with slashes and resolves "..". Also removes "." and repeated slashes.
///
/// If the user has renamed an instrument's archives, the SFZ texts in them still contain the old name. So this function
/// also changes "/x/New.qvmeta/../Old.qvarc/C3.qvsound" to "/x/New.qvarc/C3.qvsound".
std::string normalizePath(std::string_view path);

/// Normalizes the path, and splits it after the first ".qvmeta" or ".qvarc" archive. A folder with such a name doesn't
/// count as an archive.
ArchivePath splitArchivePath(std::string_view path);

/// Returns the part of `path` before the entry in the archive. For example, the result for "x//a.qvmeta/b.qv" is
/// "x//a.qvmeta/". But if normalizePath() changes more than the backslashes of the entry, as in "x//a.qvmeta/c//b.qv",
/// the result is the normalized path "x/a.qvmeta/". `location` must be the result of `splitArchivePath(path)`.
std::string getArchivePrefix(std::string_view path, const ArchivePath& location);

/// Returns the path with another extension. If there are several extensions, only replaces the last one.
std::string siblingPath(const std::string& path, std::string_view extension);

} // namespace securefilesystem
