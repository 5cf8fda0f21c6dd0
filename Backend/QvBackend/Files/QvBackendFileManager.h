// Knows where the player keeps its files, loads and saves them, and decides whether this process may write the
// shared ones: only the process that holds the lock on "Sync.json" may.

#pragma once

#include "QvBackend/Files/QvContentDeliveryVolume.h"
#include "QvBackend/Files/QvFileError.h"

#include <atomic>
#include <future>
#include <memory>
#include <stop_token>
#include <string>
#include <vector>

namespace Sampler
{

class ConsoleFile;
class FileDescriptor;
class QvApplicationFile;
class QvInstrumentDefinition;
class QvLibraryFile;
class QvMicPositionFile;
class QvSamplerFile;
class QvSFZFile;
class QvUserContextFile;

/// Any thread may call. No path is cached. Where the file system refuses, `boost::filesystem::filesystem_error` (a
/// `std::runtime_error`) reaches the caller.
class QvBackendFileManager
{
public:
    /// The first call tries the lock. It never fails: trouble is reported and leaves the process read-only.
    static QvBackendFileManager& getInstance();

    bool isReadonly() const { return readonly; }
    /// Tries the lock once more. Once won, it is held until the process ends.
    void updateReadonlyStatus();
    /// The process is read-only because "Sync.json" refuses to be opened or locked, and not because of another process.
    bool hasLockFailed() const { return lockFailed; }

    // The application data folder.

    static std::string getApplicationDataDirectoryPath();
    static void ensureApplicationDataDirectoryExists();
    static std::string getApplicationDataFilePath(const std::string& name);
    /// For what is to be kept beside the file that takes its place: a name with the time, which no file has yet.
    static std::string findFreeDataFilePath(const std::string& name, const std::string& extension);
    static std::string getSyncFilePath();
    static std::string getLibraryFilePath();
    static std::string getConsoleFilePath();
    static std::string getApplicationFilePath();
    static std::string getUserContextFilePath();
    static std::string getIndexDBFilePath();

    static bool hasLibraryFile() { return fileExists(getLibraryFilePath()); }
    static bool hasConsoleFile() { return fileExists(getConsoleFilePath()); }
    static bool hasApplicationFile() { return fileExists(getApplicationFilePath()); }
    static bool hasUserContextFile() { return fileExists(getUserContextFilePath()); }

    // Documents. A missing or damaged file gives an object that is not valid and says why.

    std::shared_ptr<QvLibraryFile> loadLibraryFile() const;
    std::shared_ptr<ConsoleFile> loadConsoleFile() const;
    std::shared_ptr<QvApplicationFile> loadApplicationFile() const;
    std::shared_ptr<QvUserContextFile> loadUserContextFile() const;
    std::shared_ptr<QvSamplerFile> loadSamplerFile(const std::string& path) const;

    // The `DiskWriter` saves them, and the file is left alone from here on. A failed write is reported as an ERROR; for
    // the four fixed files only once, until a save of that file succeeds.

    /// These two throw `QvReadonlyFileError` in a read-only process.
    void saveLibraryFile(const std::shared_ptr<QvLibraryFile>& file);
    void saveUserContextFile(const std::shared_ptr<QvUserContextFile>& file);
    void saveConsoleFile(const std::shared_ptr<ConsoleFile>& file);
    void saveApplicationFile(const std::shared_ptr<QvApplicationFile>& file);
    /// Whether the last write of "Library.json" has failed.
    bool hasFailedToSaveLibrary() const { return librarySaveFailed; }
    /// A path without an extension gets the default one. No folder is created. The answer also throws a failure, as
    /// `QvFileError`.
    std::shared_future<void> saveSamplerFile(const std::shared_ptr<QvSamplerFile>& file, const std::string& path) const;

    // Content.

    /// Plain, in a container or inside a ".qvmeta"; a file that can't be read gives an object that is not valid.
    /// Afterwards the engine's reader knows the keys of the position's ".qvmeta" and ".qvarc".
    std::shared_ptr<QvMicPositionFile> loadMicPositionFile(const std::string& path) const;
    /// Null for no paths. Throws `QvFileError`, which names the file, for one that can't be read, and
    /// `InvalidJSONPathError` for one without a samples key.
    std::shared_ptr<QvInstrumentDefinition> loadInstrumentDefinition(const std::vector<std::string>& paths) const;
    /// A patch file, plain or inside a ".qvmeta". Never null: it throws like `QvSFZFile::loadAndDecryptIfNeeded`.
    std::shared_ptr<QvSFZFile> loadSFZFile(const std::string& path) const;

    static QvContentDeliveryVolumes getContentDeliveryVolumes();
    static std::string getSystemVolumeBaseDirPath();
    static std::string getExtraVolumeBaseDirPath(const std::string& mountPath);
    /// The names come from the web service, and such folders get deleted: these three throw `QvFileError` unless the
    /// result lies below "Download", "Content" or "Content/Thumbnails".
    static std::string getDownloadDirPath(const std::string& base, const std::string& first, const std::string& second);
    static std::string getContentDirPath(const std::string& base, const std::string& first, const std::string& second);
    static std::string getThumbnailFilePath(const std::string& name);
    /// Relative to the folder of the file. The names are content's, so they may be written with either separator.
    static std::string getContentFilePath(const std::string& file, const std::string& first, const std::string& second);
    static std::string getContentFolderPath(const std::string& file, const std::string& name);

    // Any path.

    /// A file that cannot be read counts as missing.
    static bool fileExists(const std::string& path);
    /// True for any entry, a plain file included.
    static bool folderExists(const std::string& path);
    /// With all missing parents. `QvFileError` when none of them exists.
    static void createDirectoryIfNotExists(const std::string& path);
    static void createDirectoryOfFileIfNotExists(const std::string& file);
    static void removeFileIfExists(const std::string& path);
    /// Follows no link. When it is stopped, what has not been deleted yet stays.
    static void deleteFolderRecursive(const std::string& path, const std::stop_token& stop = {});
    static void deleteFolderIfEmpty(const std::string& path);
    /// The folder of the path's last element. Only the text counts, so neither has to be there. `QvFileError` when the
    /// path names none.
    static std::string getParentPath(const std::string& path);
    static std::string getFilename(const std::string& path);
    /// What follows the last dot; the whole path when it has none.
    static std::string getExtension(const std::string& path);
    /// In octal, such as "644".
    static std::string getFilePermissions(const std::string& path);
    /// Adds a dot and the extension unless the last element of the path has a dot.
    static std::string ensureProperExtension(const std::string& path, const std::string& extension);

private:
    QvBackendFileManager();
    ~QvBackendFileManager();

    void tryLock();
    static std::string appendBelow(const std::string& folder, const std::string& relativePath);

    std::atomic<bool> readonly{true};
    std::atomic<bool> lockFailed{true};
    std::unique_ptr<FileDescriptor> lockFile;

    std::atomic<bool> librarySaveFailed{false};
    std::atomic<bool> userContextSaveFailed{false};
    std::atomic<bool> consoleSaveFailed{false};
    std::atomic<bool> applicationSaveFailed{false};
};

} // namespace Sampler
