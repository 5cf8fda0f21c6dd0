#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"

#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/QvFileError.h"

#include "ArchivePath.h"
#include "FileContainerDevice.h"
#include "SecureFileErrors.h"
#include "SecureFilesystem.h"

#include <boost/iostreams/stream.hpp>

#include <filesystem>
#include <optional>

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;
using securefilesystem::MetadataFilesystem;
using securefilesystem::crypto::keys::DecodeKey;

constexpr auto ERROR_TITLE = "Mic Position File";

bool runsThroughArchive(const std::string& path)
{
    return path.find(securefilesystem::metadataExtension) != std::string::npos;
}

std::string readFromArchive(const std::string& path, securefilesystem::KeyHandle key)
{
    // Remove zeros at the end, because archived files may be padded with them.
    auto bytes = MetadataFilesystem::ReadWholeFile(path, key);
    bytes.erase(bytes.find_last_not_of('\0') + 1);
    return bytes;
}

/// Returns the path of the document in an archive. Normally, the document has the same name as the archive, and `path`
/// is correct. But if the user has renamed the archive, the document still has its old name. So this function searches
/// the top level of the archive for the document. If there isn't exactly one document, returns `path`.
std::string findDocument(const std::string& path, securefilesystem::KeyHandle key)
{
    const auto archive = path.substr(0, path.rfind('/') + 1);
    const auto index = MetadataFilesystem::GetArchiveIndex(path, key);
    std::vector<std::string> documents;
    for (const auto& [file, section] : *index)
    {
        const auto name = std::string_view(file).substr(archive.size());
        // Ignore files that begin with "._". macOS adds them to archives.
        if (name.ends_with(".qvmf") && !name.starts_with("._") && name.find('/') == name.npos)
            documents.push_back(file);
    }
    return documents.size() == 1 ? documents.front() : path;
}

/// Returns the path that an archive had before the user renamed it. The document in the archive still has the old name,
/// so the old path can be derived from `documentPath`.
std::string nameArchiveAfter(const std::string& documentPath)
{
    const std::filesystem::path document(documentPath);
    const auto folder = document.parent_path().parent_path();
    return securefilesystem::siblingPath(folder / document.filename(), securefilesystem::metadataExtension);
}

std::optional<std::string> readFromContainer(const std::string& path, securefilesystem::ByteView key)
{
    using namespace securefilesystem::container;
    try
    {
        SecureFileReadHelper container(std::make_shared<QvMFStreamFileReader>(path), key);
        if (!container.VerifyIntegrity())
            return std::nullopt;
        boost::iostreams::stream<FileContainerDevice> content(container);
        return std::string(std::istreambuf_iterator<char>(content), {});
    }
    catch (const std::exception&)
    {
        return std::nullopt;
    }
}

} // namespace

bool QvMicPositionFile::loadAndDecryptIfNeeded(const std::string& path, const std::string& keyText)
{
    formerArchive.clear();
    std::error_code noFile;
    const auto size = std::filesystem::file_size(path, noFile);
    const bool isTooLarge = !noFile && size > MetadataFilesystem::largestWholeFile;
    // If the file is too large, loadFromArchive() fails and reports the reason.
    if (runsThroughArchive(path) || isTooLarge)
        return loadFromArchive(path, keyText);
    if (const auto text = readFromContainer(path, DecodeKey(keyText)))
        return loadDecrypted(path, *text);

    encrypted = false;
    return load(path);
}

bool QvMicPositionFile::loadFromArchive(const std::string& path, const std::string& keyText)
try
{
    const auto key = MetadataFilesystem::DepositPublicKey(DecodeKey(keyText));
    const auto document = findDocument(path, key);
    if (document != path)
        formerArchive = nameArchiveAfter(document);
    return loadDecrypted(path, readFromArchive(document, key));
}
catch (const std::exception& error)
{
    // Remove the data that was loaded before the error.
    JSONData::operator=(JSONData());
    setFilePath(path);
    std::string reason = error.what();
    if (dynamic_cast<const securefilesystem::KeyError*>(&error) != nullptr)
        reason += " Ask the maker of the instrument which key you need, and where to enter it.";
    logValidationError(reason);
    return false;
}

bool QvMicPositionFile::loadDecrypted(const std::string& path, const std::string& text)
{
    encrypted = true;
    setFilePath(path);
    return loadData(text);
}

void QvMicPositionFile::requireValid() const
{
    if (!isValid())
        throw QvFileError("Mic Position File Validation Error: \"" + getFilePath() + "\".", getValidationReport());
}

bool QvMicPositionFile::saveAndEncrypt(const std::string& path, const std::string& /*keyText*/)
{
    return save(path);
}

std::string QvMicPositionFile::getArticulationPatchDefinitionFilename(const std::string& articulationId) const
{
    for (const auto& articulation : getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY))
        if (articulation.getValue<std::string>(ARTICULATION_NODE__ID_FIELD) == articulationId)
            return articulation.getValue<std::string>(ARTICULATION_NODE__FILENAME_FIELD);

    throw QvFileError(ERROR_TITLE, "Unable to find patch definition for articulation: " + articulationId);
}

std::string QvMicPositionFile::getArticulationZoneTypeFeatureDefinitionFilename(const std::string& articulationId,
                                                                                int zoneTypeId) const
{
    for (const auto& articulation : getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY))
    {
        const auto legato = articulation.getNode(ARTICULATION_NODE__LEGATO_OPTIONS_NODE);
        if (articulation.getValue<std::string>(ARTICULATION_NODE__ID_FIELD) != articulationId || !legato)
            continue;
        for (const auto& feature : legato->getArrayItems(LEGATO_OPTIONS_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY))
            if (feature.getValue<int>(LEGATO_ZONE_TYPE_FEATURE_NODE__ID_FIELD) == zoneTypeId)
                return feature.getValue<std::string>(LEGATO_ZONE_TYPE_FEATURE_NODE__FILENAME_FIELD);
    }

    throw QvFileError(ERROR_TITLE, "Unable to find feature definition for articulation: " + articulationId +
                                       " and zone type " + std::to_string(zoneTypeId));
}

bool QvMicPositionFile::loadArchivedImage(const std::string& path, std::vector<std::uint8_t>& image)
try
{
    if (!runsThroughArchive(path))
        return false;
    const auto bytes = readFromArchive(path, nullptr);
    image.assign(bytes.begin(), bytes.end());
    return true;
}
catch (const std::exception&)
{
    return false;
}

bool QvMicPositionFile::releaseMicFile()
{
    MetadataFilesystem::Purge();
    return true;
}

} // namespace Sampler
