// QvLibraryModel: loading and saving "Library.json", and following what another process saves there.

#include "QvBackend/Library/QvLibraryModel.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Backend/Utilities/Flushing.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvLibraryFile.h"
#include "QvBackend/Library/LibraryDocument.h"

#include <juce_core/juce_core.h>

#include <filesystem>

#include <sys/stat.h>

namespace Sampler
{
namespace
{

/// Each save puts a new file into place, so even two of the same moment differ.
std::pair<std::uint64_t, std::int64_t> readFileVersion(const std::string& path)
{
    struct stat status = {};
    if (::stat(path.c_str(), &status) != 0)
        return {};
    return {status.st_ino, status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec};
}

void keepCopyOfDamagedFile()
{
    const auto path = QvBackendFileManager::getLibraryFilePath();
    if (!std::filesystem::exists(path))
        return;

    const auto copy = QvBackendFileManager::findFreeDataFilePath("Library damaged", ".json");
    std::filesystem::copy_file(path, copy);
    // Before the original goes.
    DiskWriter::add(copy, [copy] { flushTree(copy); });
    report(ConsoleMessageSeverity::ERROR, "Library error",
           "The library file could not be loaded. A copy of it was kept before it was replaced.", copy);
}

} // namespace

struct QvLibraryModel::FileReading
{
    /// A writable library reads every value: it may have changed them since.
    FileReading(const std::string& path, bool findsUnchanged) : version(readFileVersion(path))
    {
        // Without validation, which would give up at a missing array before anything was read.
        file.load(path);
        if (findsUnchanged)
            addContentHashes(file);
    }

    const std::pair<std::uint64_t, std::int64_t> version;
    JSONFile file;
};

void QvLibraryModel::loadFromFile()
{
    const auto lock = lockModel();
    // Not `hasLibraryFile`: a file that can't be opened has to be preserved like a damaged one.
    const auto path = QvBackendFileManager::getLibraryFilePath();
    DiskWriter::finish(path);
    if (!std::filesystem::exists(path))
        return;

    const std::lock_guard readingLock(readingMutex);
    const juce::ScopeGuard ending{[this] { reading.reset(); }};
    if (!reading || reading->version != readFileVersion(path))
        reading = std::make_shared<const FileReading>(path, isReadonly());
    mergeFile();
}

void QvLibraryModel::mergeFile()
{
    fileIsDamaged = true;
    mergedVersion = reading->version;
    readLibrary(reading->file, *this);
    fileIsDamaged = false;
    settled.notify();
}

void QvLibraryModel::readChanges()
{
    const auto path = QvBackendFileManager::getLibraryFilePath();
    const std::lock_guard lock(readingMutex);
    const auto version = readFileVersion(path);
    if (version == mergedVersion || version == decltype(version){})
        reading.reset();
    else if (!reading || reading->version != version)
        reading = std::make_shared<const FileReading>(path, true);
}

void QvLibraryModel::mergeChanges()
{
    const auto merge = [this]
    {
        const auto lock = lockModel();
        const std::lock_guard readingLock(readingMutex);
        if (isReadonly() && reading && reading->version != mergedVersion)
            mergeFile();
    };
    runGuarded("Library error", "Failed to load library.", merge);
}

void QvLibraryModel::followFile()
{
    if (isReadonly())
    {
        readChanges();
        mergeChanges();
    }
}

void QvLibraryModel::promoteToMutable()
{
    tryLoadFromFile();
    readonly.set(false);

    const auto saveFoundPaths = [this]
    {
        for (const auto& instrument : getAllInstruments())
            if (instrument->micPositions.find(hasFoundPath))
                return saveToFile();
    };
    runGuarded("Library error", "Failed to save library.", saveFoundPaths);
    indexIfOutdated();
}

/// The file manager may already hold the folder while this tree still lacks what the other process saved.
void QvLibraryModel::requireWritable() const
{
    if (isReadonly())
        throw QvReadonlyFileError("Readonly Error", "The library file is readonly.");
}

void QvLibraryModel::saveToFile()
{
    const auto lock = lockModel();
    requireWritable();

    if (fileIsDamaged)
        keepCopyOfDamagedFile();
    fileIsDamaged = false;

    const auto file = std::make_shared<QvLibraryFile>();
    file->setValue(QvLibraryJSONPath::ROOT_NODE__FILE_FORMAT_VERSION_FIELD, JSONData::FILE_FORMAT_VERSION);
    writeLibrary(*this, *file);
    QvBackendFileManager::getInstance().saveLibraryFile(file);
    settled.notify();
}

} // namespace Sampler
