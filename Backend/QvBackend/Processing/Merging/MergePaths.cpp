/*
 * Works on the text of names and paths alone. makeFilename() joins a prefix, the separator and the
 * upper-case title, and findPrefix() recovers the prefix from the name of a source file, so a new
 * file keeps this prefix and only gets another title. The functions for archives treat a ".qvmeta"
 * file like a folder in the path, and build on getPathToQvmetaFile(). Sample and patch names of
 * another form throw, while a path without an archive gives an empty result.
 */
#include "QvBackend/Processing/Merging/MergePaths.h"

#include "Backend/Strings/StringUtils.h"

#include "ArchivePath.h"

#include <boost/algorithm/string/case_conv.hpp>

#include <algorithm>

namespace Sampler::MicMerging
{
namespace
{

namespace fs = std::filesystem;
using securefilesystem::metadataExtension;
using securefilesystem::samplesExtension;
using StringUtils::concat;

constexpr std::string_view sampleExtension = ".qvsound", patchExtension = ".qv";

// The parameter is unsigned because the bytes of "ä" would be negative as signed characters, and
// so less than a blank. "A/B" becomes "A_B".
bool breaksPathOrSfzText(unsigned char character)
{
    return character < ' ' || character == 0x7F || std::string_view("/\\<>=").find(character) != std::string_view::npos;
}

std::size_t findFileName(std::string_view path)
{
    const auto separator = path.find_last_of("/\\");
    return separator == path.npos ? 0 : separator + 1;
}

// Searches backwards for the last separator, because the prefix may contain separators too. For
// "Vln.1 - Sus - Close.qvsound", `length` is 11, which leaves "Vln.1 - Sus".
std::string findPrefix(std::string_view path, std::string_view extension, const char* error)
{
    const auto fileName = path.substr(findFileName(path));
    // The extension is checked further down. Until then, a file name can be shorter than the
    // extension, and std::min() keeps the subtraction from wrapping around.
    const auto name = fileName.substr(0, fileName.size() - std::min(fileName.size(), extension.size()));

    // The separator must be followed by a title. So leave out the last character, to ignore a separator at the very
    // end.
    const auto length = name.substr(0, name.size() - 1).rfind(micNameSeparator);
    if (!fileName.ends_with(extension) || length == name.npos || length == 0 ||
        name.find_first_not_of(micNameCharacters, length) != name.npos)
        throw std::runtime_error(concat(error, "\n", path));
    return std::string(name.substr(0, length));
}

std::string makeFilename(const std::string& prefix, const std::string& micName, std::string_view extension)
{
    return concat(prefix, micNameSeparator, makeMicPositionTitle(micName), extension);
}

} // namespace

std::string makeMicPositionId(const std::string& micName)
{
    // The classic locale makes the result independent of the language settings. Otherwise, the
    // same name could lead to another folder on another computer.
    return boost::to_lower_copy(micName, std::locale::classic());
}

std::string makeMicPositionTitle(const std::string& micName)
{
    return boost::to_upper_copy(micName, std::locale::classic());
}

// Only the instrument's name is cleaned here. The caller must have checked that `micName` consists
// of allowed characters, because it becomes the name of a folder.
DestinationMicPositionFilePaths determineMicPositionFiles(const std::string& instrumentName, const std::string& micName,
                                                          const fs::path& instrumentRoot)
{
    auto prefix = instrumentName;
    std::ranges::replace_if(prefix, breaksPathOrSfzText, '_');

    const auto folder = instrumentRoot / makeMicPositionId(micName);
    const auto metadata = folder / makeFilename(prefix, micName, metadataExtension);
    return {folder, folder / makeFilename(prefix, micName, samplesExtension), metadata,
            metadata / makeFilename(prefix, micName, ".qvmf")};
}

DestinationMicPositionFilePaths moveInto(const fs::path& folder, const DestinationMicPositionFilePaths& paths)
{
    const auto metadata = folder / paths.metadataArchivePath.filename();
    return {folder, folder / paths.sampleArchivePath.filename(), metadata,
            metadata / paths.micPositionFilePath.filename()};
}

fs::path getPathToQvmetaFile(const fs::path& path)
{
    fs::path leading;
    for (const auto& component : path)
    {
        leading /= component;
        // Compares the last extension of each component, so "A.qvmeta - META.qvarc" isn't mistaken
        // for a metadata archive.
        if (component.extension() == metadataExtension)
            return leading;
    }
    return {};
}

fs::path removePrefixToQvmetaFile(const fs::path& path)
{
    const auto archive = getPathToQvmetaFile(path);
    return archive.empty() ? fs::path() : path.lexically_relative(archive);
}

fs::path micPositionFilePathToQvarcFile(const fs::path& path)
{
    auto archive = getPathToQvmetaFile(path);
    // An empty path has to stay empty. With replace_extension(), it would become ".qvarc".
    return archive.empty() ? archive : archive.replace_extension(samplesExtension);
}

fs::path instrumentRootFromMicPositionFilePath(const fs::path& path)
{
    // Goes up from "strings/close/x.qvmeta" to "strings". The parent of an empty path is empty
    // again.
    return getPathToQvmetaFile(path).parent_path().parent_path();
}

std::string findSampleFilePrefix(const std::string& samplePath)
{
    return findPrefix(samplePath, sampleExtension, "Invalid sample file format - cant determine prefix!");
}

std::string calculatePatchfilePrefix(const std::string& patchPath)
{
    return findPrefix(patchPath, patchExtension, "Can not determine patch file prefix!");
}

std::string makeSampleFilename(const std::string& prefix, const std::string& micName)
{
    return makeFilename(prefix, micName, sampleExtension);
}

std::string renamePatchFile(const std::string& patchPath, const std::string& micName)
{
    return patchPath.substr(0, findFileName(patchPath)) +
           makeFilename(calculatePatchfilePrefix(patchPath), micName, patchExtension);
}

fs::path determineNewPatchFilenameInsideQvmetaFile(const std::string& sourcePatchPath, const std::string& micName)
{
    return removePrefixToQvmetaFile(renamePatchFile(sourcePatchPath, micName));
}

std::string remapSampleFilename(const std::string& sample, const fs::path& patchPathInside,
                                const fs::path& sampleArchivePath, const std::string& micName)
{
    // The patch is inside the ".qvmeta" archive, and the sample archive is beside this archive. So the path needs one
    // ".." for each folder of the patch, and one for the ".qvmeta" archive.
    std::string steps;
    // The file name counts as a component and stands for the archive. "sfz/Sus - MIX.qv" has two
    // components, so the result begins with "..\..\".
    for (auto count = std::ranges::distance(patchPathInside); count > 0; --count)
        steps += "..\\";
    // Takes only the file name of the archive, so the opcode stays valid when both archives are
    // moved to another folder together.
    return concat(steps, sampleArchivePath.filename().string(), '\\',
                  makeSampleFilename(findSampleFilePrefix(sample), micName));
}

fs::path resolveContentPath(const fs::path& folder, const std::string& written)
{
    const auto path = folder / securefilesystem::withSlashes(written);
    // Resolves ".." as text, because the path can lead through archives, which aren't folders on
    // the disk.
    return fs::path(securefilesystem::normalizePath(path.string())).lexically_normal();
}

} // namespace Sampler::MicMerging
