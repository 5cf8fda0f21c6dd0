#include "ArchivePath.h"

#include "Drive.h"
#include "Drives.h"

#include <fcntl.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <memory>
#include <utility>

namespace securefilesystem
{
namespace
{

/// These characters stand for a backslash and a slash that the engine must not treat as separators. No file name
/// contains these control characters.
constexpr char hiddenBackslash = '\x1C', hiddenSlash = '\x1D';

std::string replaced(std::string_view text, char from, char to)
{
    std::string result(text);
    std::ranges::replace(result, from, to);
    return result;
}

bool hasArchiveExtension(std::string_view path)
{
    return path.ends_with(metadataExtension) || path.ends_with(samplesExtension);
}

std::size_t findNameEnd(std::string_view path, std::size_t start, bool behindArchive)
{
    const auto isPartOfName = [&](std::size_t place)
    { return path[place] == '\\' && !behindArchive && !hasArchiveExtension(path.substr(start, place - start)); };
    auto end = path.find_first_of("/\\", start);
    while (end != path.npos && isPartOfName(end))
        end = path.find_first_of("/\\", end + 1);
    return std::min(end, path.size());
}

/// Removes the last name and the slash before it from a path. Returns false if there is no name to remove, or if it is
/// "..".
bool removeLastName(std::string& path)
{
    const auto start = path.rfind('/') + 1;
    const auto name = std::string_view(path).substr(start);
    if (name.empty() || name == "..")
        return false;
    path.resize(start > 1 ? start - 1 : start);
    return true;
}

/// Calls a function such as `std::filesystem::exists`. Returns false if the drive doesn't respond, because no file can
/// be opened there.
bool askDrive(const std::string& path, bool (*question)(const std::filesystem::path&, std::error_code&))
{
    const auto answer = std::make_shared<bool>();
    const auto ask = [=]
    {
        std::error_code ignored;
        *answer = question(path, ignored);
    };
    if (auto* const drive = Sampler::findDrive(path); drive == nullptr)
        ask();
    else if (!drive->run(ask, [&] { return Sampler::isDriveThere(path); }))
        return false;
    return *answer;
}

// These two functions are called for each sample that is opened, often for the same archive. So they look into the
// system's cache first, and only access the drive if that isn't enough.

bool isFolder(const std::string& path)
{
    return Sampler::findInMemory(path, O_DIRECTORY) != ENOTDIR && askDrive(path, std::filesystem::is_directory);
}

bool exists(const std::string& path)
{
    return Sampler::findInMemory(path) == 0 || askDrive(path, std::filesystem::exists);
}

} // namespace

std::string withSlashes(std::string_view path)
{
    return replaced(path, '\\', '/');
}

std::string hideBackslashes(std::string_view path)
{
    return replaced(path, '\\', hiddenBackslash);
}

std::string showBackslashes(std::string_view text)
{
    return replaced(replaced(text, hiddenBackslash, '\\'), hiddenSlash, '/');
}

std::string makePathForEngine(std::string_view path)
{
    const auto [archive, entry] = splitArchivePath(path);
    if (entry.empty())
        return std::string(path);
    // For "/x/a.qvmeta/Patches/b.qv", the result is "/x|a.qvmeta|../a.qvmeta/Patches/b.qv", where "|" is `hiddenSlash`.
    // When the engine resolves "..", it only removes the second "a.qvmeta". normalizePath() needs the first one.
    const auto name = archive.rfind('/');
    return archive.substr(0, name) + hiddenSlash + archive.substr(name + 1) + hiddenSlash + ".." +
           archive.substr(name) + '/' + entry;
}

bool isRelativePath(std::string_view path)
{
    const auto beginsAtRoot = [](std::string_view text) { return text.starts_with('/') || text.starts_with('\\'); };
    const bool hasDriveLetter = path.size() > 2 && path[1] == ':' && beginsAtRoot(path.substr(2));
    return !path.empty() && !beginsAtRoot(path) && !hasDriveLetter;
}

std::string normalizePath(std::string_view written)
{
    const auto path = replaced(written, hiddenSlash, '/');
    std::string result = path.starts_with('/') ? "/" : "";
    std::string left; ///< The path before the last ".." was resolved.
    bool behindArchive = false;
    for (std::size_t start = 0, end = 0; start < path.size(); start = end + 1)
    {
        end = findNameEnd(path, start, behindArchive);
        const auto name = std::string_view(path).substr(start, end - start);
        if (name.empty() || name == ".")
            continue;
        // Only resolve ".." inside an archive. Everywhere else, leave this to the system, because only the system knows
        // where symbolic links lead.
        if (name == ".." && behindArchive)
            if (auto folder = result; removeLastName(folder))
            {
                left = std::exchange(result, std::move(folder));
                continue;
            }
        if (!result.empty() && !result.ends_with('/'))
            result += '/';
        result += showBackslashes(name);
        behindArchive = behindArchive || (end < path.size() && hasArchiveExtension(name) && !isFolder(result));

        if (name.ends_with(samplesExtension) && left.ends_with(metadataExtension))
            if (auto ownSamples = siblingPath(left, samplesExtension); exists(ownSamples))
                result = std::move(ownSamples);
        left.clear();
    }
    return result;
}

ArchivePath splitArchivePath(std::string_view path)
{
    auto normal = normalizePath(path);
    for (auto slash = normal.find('/'); slash != std::string::npos; slash = normal.find('/', slash + 1))
    {
        const auto before = std::string_view(normal).substr(0, slash);
        if (hasArchiveExtension(before) && !isFolder(std::string(before)))
            return {std::string(before), normal.substr(slash + 1)};
    }
    return {std::move(normal), {}};
}

std::string getArchivePrefix(std::string_view path, const ArchivePath& location)
{
    if (withSlashes(path).ends_with('/' + location.entry))
        return std::string(path.substr(0, path.size() - location.entry.size()));
    return location.file + '/';
}

std::string siblingPath(const std::string& path, std::string_view extension)
{
    return std::filesystem::path(path).replace_extension(extension).string();
}

} // namespace securefilesystem
