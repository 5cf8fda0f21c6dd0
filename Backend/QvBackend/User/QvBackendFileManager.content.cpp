// The functions of `QvBackendFileManager` that read the files of instruments. Encrypted files are opened with the
// user's content key.

#include "QvBackend/Files/QvBackendFileManager.h"

#include "Drives.h"
#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/SFZ/QvSFZFile.h"
#include "QvBackend/User/QvUserContextModel.h"

#include "ArchivePath.h"
#include "KeyTable.h"

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;

/// Remembers the keys of the microphone position's archives. The engine needs this, because it opens patches and
/// samples without passing a key.
void rememberKeys(const QvMicPositionFile& file, const std::string& contentKey)
{
    using namespace securefilesystem;
    const auto fileOnDisk = splitArchivePath(file.getFilePath()).file;
    rememberKey(siblingPath(fileOnDisk, metadataExtension), contentKey);
    const auto samplesKey = file.getValue(ROOT_NODE__SAMPLES_KEY_FIELD, "");
    rememberKey(siblingPath(fileOnDisk, samplesExtension), samplesKey);

    // If the user has renamed only the ".qvmeta" file, the archive with the samples still has its old name. So store
    // the key for the old name too. But if the user has renamed both files, another archive may have the old name now.
    // So don't replace a key that is already stored for this name.
    if (const auto former = siblingPath(file.getFormerArchive(), samplesExtension);
        file.isRenamed() && findRememberedKey(former) == nullptr)
        rememberKey(former, samplesKey);
}

std::string describeUnavailableDrive(const std::string& path)
{
    return isDriveThere(path) ? "" : "Can't read " + path + ": the drive isn't responding.";
}

} // namespace

std::shared_ptr<QvMicPositionFile> QvBackendFileManager::loadMicPositionFile(const std::string& path) const
{
    auto file = std::make_shared<QvMicPositionFile>();
    if (const auto problem = describeUnavailableDrive(path); !problem.empty())
    {
        file->setFilePath(path);
        file->logValidationError(problem);
        return file;
    }

    const auto contentKey = QvUserContextModel::getInstance().getContentKey();
    file->loadAndDecryptIfNeeded(path, contentKey);
    rememberKeys(*file, contentKey);
    file->releaseMicFile();
    return file;
}

std::shared_ptr<QvInstrumentDefinition>
QvBackendFileManager::loadInstrumentDefinition(const std::vector<std::string>& paths) const
{
    std::shared_ptr<QvInstrumentDefinition> definition;
    for (const auto& path : paths)
    {
        auto file = loadMicPositionFile(path);
        // If the file couldn't be read, requireValid() throws an exception with the reason. Without this check,
        // getValue() below would only report that a field is missing.
        if (!file->hasValue(ROOT_NODE__INSTRUMENT_ID_FIELD) || !file->hasValue(ROOT_NODE__SAMPLES_KEY_FIELD))
            file->requireValid();
        file->getValue<std::string>(ROOT_NODE__SAMPLES_KEY_FIELD);

        if (!definition)
            definition =
                std::make_shared<QvInstrumentDefinition>(file->getValue<std::string>(ROOT_NODE__INSTRUMENT_ID_FIELD));
        definition->addMicPositionFile(std::move(file));
    }
    return definition;
}

std::shared_ptr<QvSFZFile> QvBackendFileManager::loadSFZFile(const std::string& path) const
{
    if (const auto problem = describeUnavailableDrive(path); !problem.empty())
        throw QvFileError("Patch File", problem);

    auto file = std::make_shared<QvSFZFile>();
    file->loadAndDecryptIfNeeded(path, QvUserContextModel::getInstance().getContentKey());
    return file;
}

} // namespace Sampler
