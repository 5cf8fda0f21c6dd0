/*
 * Builds the metadata archive of a generated microphone position out of the files of the positions
 * that were mixed. It first adds the adapted document of the first position, then one rewritten
 * SFZ file per path that choosePatchFiles returns, then the index, and finishes the archive last.
 * Document and archive must agree on the SFZ file names, because each is given its names by a
 * separate step. Errors are thrown as exceptions, which leaves the archive unfinished.
 */
#include "QvBackend/Processing/Merging/MicPositionMetadata.h"

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Processing/Merging/DestinationSampleArchive.h"
#include "QvBackend/Processing/Merging/SourceAnalysis.h"
#include "QvBackend/SFZ/SfzText.h"
#include "QvBackend/User/QvUserContextModel.h"

#include "ArchiveFile.h"

#include <charconv>
#include <sstream>

namespace Sampler::MicMerging
{
namespace
{

namespace fs = std::filesystem;
namespace SFZ = Qv::Backend::SFZ;
using namespace QvMicPositionJSONPath;

// Pairs values and layers by position, so the loudness list must have the same order as
// layerNodes. A patch without layers returns before the lookup and needs no entry in the map.
void writeLoudness(NamedPatch& patch, const LayerLoudnessMap& loudness)
{
    if (patch.layerNodes.empty())
        return;

    const bool isFeature = std::holds_alternative<SourceLegatoFeature>(patch.info);
    const auto found = loudness.find(patch.keyId);
    if (found == loudness.end())
        throw std::runtime_error(isFeature ? "Feature not in loudness map!" : "articulation not in loudness map!");
    // This check keeps the loop below inside the list, as the loop itself only watches the layers.
    // With 3 layers and 2 values it would read past the end.
    if (found->second.size() != patch.layerNodes.size())
        throw std::runtime_error(isFeature ? "Wrong number of dynamic layers for legato layer!"
                                           : "Dynamic layers for articulation mismatch!");

    for (auto value = found->second.begin(); auto& layer : patch.layerNodes)
        layer.setValue(DYNAMIC_LAYER_NODE__LOUDNESS_FIELD, formatFloatValue(*value++));
}

std::string createNewMicPositionQvMFFile(const std::string& firstSourcePath, const LayerLoudnessMap& loudness,
                                         const std::string& micName, const std::string& samplesKey, int sortIndex)
{
    // Fields that are not set below keep the value of the first position.
    const auto file = loadSource(firstSourcePath);
    file->setValue(ROOT_NODE__ORIGIN_FIELD, "generated");
    file->setValue(ROOT_NODE__SAMPLES_KEY_FIELD, samplesKey);
    file->setValue(ROOT_NODE__MIC_POSITION_ID_FIELD, makeMicPositionId(micName));
    file->setValue(ROOT_NODE__MIC_POSITION_TITLE_FIELD, makeMicPositionTitle(micName));
    file->setValue(ROOT_NODE__MIC_POSITION_ENABLED_FIELD, "false");
    file->setValue(ROOT_NODE__MIC_POSITION_VOLUME_FIELD, newPositionVolumeText);
    file->setValue(ROOT_NODE__MIC_POSITION_BALANCE_FIELD, "0.0");
    file->setValue(ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD, sortIndex);

    for (auto& patch : collectArticulationData(*file, firstSourcePath))
    {
        // The new name must match the path under which choosePatchFiles lists this file, otherwise
        // the document would refer to a file that the archive does not contain.
        const auto filename = patch.node.getValue<std::string>(ARTICULATION_NODE__FILENAME_FIELD);
        patch.node.setValue(ARTICULATION_NODE__FILENAME_FIELD, renamePatchFile(filename, micName));
        writeLoudness(patch, loudness);
    }
    return file->getData();
}

/// Finds out which SFZ files the new archive needs. Maps the path of each file in the archive to the source file from
/// which it is created. Articulations may share a file.
std::map<fs::path, std::string> choosePatchFiles(const ArticulationSourceMap& sources,
                                                 const std::string& firstSourcePath, const std::string& micName)
{
    // Two source files may get the same path in the new archive. In this case, use the file of the first microphone
    // position. The new ".qvmf" document is a copy of this position's document, so it fits this file.
    const auto firstArchive = getPathToQvmetaFile(firstSourcePath).lexically_normal();
    // "named" takes files from the first position's archive, "others" those from the remaining
    // archives. emplace does not overwrite: in "others" the first source seen for a path stays,
    // while in "named" a second, different source for the same path is an error. The same source
    // may come again.
    std::map<fs::path, std::string> named, others;
    for (const auto& [key, list] : sources)
    {
        if (list.empty())
            throw std::runtime_error("No source information for articulation!");

        // Only the first entry of each list decides which SFZ file is copied.
        const auto& source = list.front().filePath;
        const auto path = determineNewPatchFilenameInsideQvmetaFile(source, micName);
        if (getPathToQvmetaFile(source) != firstArchive)
            others.emplace(path, source);
        else if (named.emplace(path, source).first->second != source)
            throw std::runtime_error("Two SFZ files would get the same name: " + path.string());
    }
    // merge moves only the paths that "named" lacks. If both maps contain path P, with source A in
    // "named" and B in "others", the result keeps A, and B is dropped.
    named.merge(others);
    return named;
}

// Parses the SFZ file, changes the sample opcode of the regions that have one, and prints all
// sections again. The other opcodes are passed on as parsed.
std::string rewritePatch(const std::string& sourcePath, const fs::path& pathInside, const fs::path& sampleArchivePath,
                         const std::string& micName)
{
    auto sections = SFZ::parseFileFromQvMeta(sourcePath, QvUserContextModel::getInstance().getContentKey());
    if (!sections)
        throw std::runtime_error("Unable to parse SFZ file");

    const std::string sample(SFZ::sampleOpcode);
    for (auto& [header, opcodes] : *sections)
        if (header == SFZ::regionHeader && opcodes.find(sample))
            opcodes.set(sample, remapSampleFilename(opcodes.at(sample), pathInside, sampleArchivePath, micName));

    std::ostringstream text;
    SFZ::printSfzContent(text, *sections);
    return text.str();
}

} // namespace

void createNewMicPositionMetadata(const std::string& firstSourcePath, const DestinationMicPositionFilePaths& paths,
                                  const ArticulationSourceMap& sources, const LayerLoudnessMap& loudness,
                                  const ArchiveKeys& keys, const std::string& micName, int sortIndex,
                                  const Checkpoint& checkpoint)
{
    securefilesystem::ArchiveFile archive(paths.metadataArchivePath);
    archive.AddFile(paths.micPositionFilePath.filename(),
                    createNewMicPositionQvMFFile(firstSourcePath, loudness, micName, keys.samplesKey, sortIndex));
    for (const auto& [pathInside, sourcePath] : choosePatchFiles(sources, firstSourcePath, micName))
    {
        // The result of the checkpoint is not used, so it can stop this loop only by throwing.
        if (checkpoint)
            checkpoint();
        // The map has one entry per path, so a file shared by several articulations is added once.
        archive.AddFile(pathInside, rewritePatch(sourcePath, pathInside, paths.sampleArchivePath, micName));
    }
    writeQvarcIndexFile(paths.sampleArchivePath, keys, archive);
    // Must stay behind the last addition to the archive. An exception above skips it.
    archive.Finish();
}

std::string formatFloatValue(float value)
{
    constexpr int decimals = 32;
    // Leaves enough room for the largest float, which has 39 digits before the decimal point.
    char text[80];
    // The longest text has 1 + 39 + 1 + 32 = 73 characters for sign, integer digits, point and
    // decimals, so it fits and the error code needs no check. More decimals would need a larger
    // buffer. The conversion to double is exact, so 0.1f becomes
    // 0.10000000149011611938476562500000.
    const auto end =
        std::to_chars(text, std::end(text), static_cast<double>(value), std::chars_format::fixed, decimals);
    // to_chars writes no terminating zero, so the end pointer has to mark the length.
    return {text, end.ptr};
}

} // namespace Sampler::MicMerging
