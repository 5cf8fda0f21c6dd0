// Loads and saves "Library.json", and loads it again when another process has changed it.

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

/// Returns the inode and the modification time. Each save creates a new file, so the result changes even if the library
/// is saved twice at the same moment.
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
    // Make sure that the copy is on the disk before the original is replaced.
    DiskWriter::add(copy, [copy] { flushTree(copy); });
    report(ConsoleMessageSeverity::ERROR, "Library error",
           "The library file could not be loaded, so it is replaced. A copy of the old file has been kept.", copy);
}

} // namespace

struct QvLibraryModel::LoadedLibraryFile
{
    /// If `skipsUnchanged` is true, readLibrary() skips instruments that haven't changed in the file since it was last
    /// read. Only use this while the library is read-only. Otherwise, this process may have changed an instrument in
    /// memory, and the values in the file have to replace these changes.
    LoadedLibraryFile(const std::string& path, bool skipsUnchanged) : version(readFileVersion(path))
    {
        // Don't validate the file. Validation would reject the whole file if a single array is missing.
        file.load(path);
        if (skipsUnchanged)
            addContentHashes(file);
    }

    const std::pair<std::uint64_t, std::int64_t> version;
    JSONFile file;
};

void QvLibraryModel::loadFromFile()
{
    const auto lock = lockModel();
    // Don't use hasLibraryFile() here. If the file exists but can't be opened, hasLibraryFile() returns false, and this
    // function would end without an error. But loading has to fail in this case. Only then does saveToFile() keep a
    // copy of the file before it replaces it.
    const auto path = QvBackendFileManager::getLibraryFilePath();
    DiskWriter::finish(path);
    if (!std::filesystem::exists(path))
        return;

    const std::lock_guard readingLock(readingMutex);
    const juce::ScopeGuard ending{[this] { reading.reset(); }};
    if (!reading || reading->version != readFileVersion(path))
        reading = std::make_shared<const LoadedLibraryFile>(path, isReadonly());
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
        reading = std::make_shared<const LoadedLibraryFile>(path, true);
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

    const auto saveMovedFilePaths = [this]
    {
        for (const auto& instrument : getAllInstruments())
            if (instrument->micPositions.find(wasFileMoved))
                return saveToFile();
    };
    runGuarded("Library error", "Failed to save library.", saveMovedFilePaths);
    indexIfOutdated();
}

/// Throws an exception if the library is read-only. Checks the library's own flag, because QvBackendFileManager may
/// already allow writing before the library has loaded the latest changes of another process.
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
