// Paths that run through an archive, such as "Violins.qvmeta/Patches/..\..\Violins.qvarc\C3.qvsound". Behind an
// archive's name they are content's, which is written with either separator; before it a backslash is part of a name.
#pragma once

#include <string>
#include <string_view>

namespace securefilesystem
{

inline constexpr std::string_view metadataExtension = ".qvmeta";
inline constexpr std::string_view samplesExtension = ".qvarc";

struct ArchivePath
{
    std::string file;  ///< What to open on disk.
    std::string entry; ///< The path inside that file; empty when the path runs through no archive.

    bool operator==(const ArchivePath&) const = default;
};

/// For what content has written.
std::string withSlashes(std::string_view path);

/// For the engine, which takes each backslash for a separator. All functions here understand the result.
std::string hideBackslashes(std::string_view path);
/// For a text in which the engine names a path.
std::string showBackslashes(std::string_view text);

/// The same file in an archive, by a way on which the engine can't resolve the ".." of its samples: they still run
/// through the archive, which may have been renamed. `path` is absolute.
std::string holdToArchive(std::string_view path);

/// Not empty, and absolute on no platform.
bool isRelativePath(std::string_view path);

/// Behind an archive's name backslashes become slashes, and ".." is resolved as text, since no such folder exists.
/// From a ".qvmeta", any ".qvarc" beside it means the one of the same name, if there is one: a pair may be renamed.
std::string normalizePath(std::string_view path);

/// Normalises the path and cuts it behind the first ".qvmeta" or ".qvarc" that is not a folder on disk.
ArchivePath splitArchivePath(std::string_view path);

/// What stands in front of the entry in `path`, as it is spelled there. `location` is `splitArchivePath(path)`.
std::string spellArchivePrefix(std::string_view path, const ArchivePath& location);

/// The file of the same base name beside this one. Only the last extension is replaced.
std::string siblingPath(const std::string& path, std::string_view extension);

} // namespace securefilesystem
