// Finds, loads and saves the player's files. Some of them are shared by all players that run at the same time, but only
// one process may write them: the one that has locked "Sync.json". For all others, the shared files are read-only.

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

/// Thread-safe. If the file system reports an error, the functions throw `boost::filesystem::filesystem_error`, which
/// is a `std::runtime_error`.
class QvBackendFileManager
{
public:
    /// The first call tries to lock "Sync.json". If there is an error, it is reported and not thrown, and this process
    /// can't write the shared files.
    static QvBackendFileManager& getInstance();

    bool isReadonly() const { return readonly; }
    /// Tries to lock "Sync.json" again. If that succeeds, this process keeps the lock until it ends.
    void updateReadonlyStatus();
    /// Returns true if "Sync.json" can't be opened or locked because of an error. Returns false if it is only locked by
    /// another process.
    bool hasLockFailed() const { return lockFailed; }

    static std::string getApplicationDataDirectoryPath();
    static void ensureApplicationDataDirectoryExists();
    static std::string getApplicationDataFilePath(const std::string& name);
    /// Returns a path that doesn't exist yet. Its name contains the current time. Use it to keep the old version of a
    /// file that is about to be replaced.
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

    // Loading documents. If a file is missing or damaged, isValid() of the returned object is false, and its validation
    // report contains the reason.

    std::shared_ptr<QvLibraryFile> loadLibraryFile() const;
    std::shared_ptr<ConsoleFile> loadConsoleFile() const;
    std::shared_ptr<QvApplicationFile> loadApplicationFile() const;
    std::shared_ptr<QvUserContextFile> loadUserContextFile() const;
    std::shared_ptr<QvSamplerFile> loadSamplerFile(const std::string& path) const;

    // Saving documents. The `DiskWriter` does this later on another thread, so don't change the object after the call.
    // Errors are reported to the user.

    /// Only the process that has locked "Sync.json" may save the library and the user context. In all other processes,
    /// these two functions throw `QvReadonlyFileError`.
    void saveLibraryFile(const std::shared_ptr<QvLibraryFile>& file);
    void saveUserContextFile(const std::shared_ptr<QvUserContextFile>& file);
    void saveConsoleFile(const std::shared_ptr<ConsoleFile>& file);
    void saveApplicationFile(const std::shared_ptr<QvApplicationFile>& file);
    /// Returns true if the last attempt to write "Library.json" has failed.
    bool hasFailedToSaveLibrary() const { return librarySaveFailed; }
    /// Adds the default extension if the path has none. Doesn't create folders. If the file can't be saved, the
    /// returned future throws a `QvFileError`.
    std::shared_future<void> saveSamplerFile(const std::shared_ptr<QvSamplerFile>& file, const std::string& path) const;

    // Loading the files of instruments.

    /// The file can be plain text, an encrypted container, or a part of a ".qvmeta" archive. Never returns null: if the
    /// file can't be read, isValid() of the returned object is false. After this call, the engine can open the
    /// ".qvmeta" and ".qvarc" archives of the microphone position, because it has their keys.
    std::shared_ptr<QvMicPositionFile> loadMicPositionFile(const std::string& path) const;
    /// Returns null if `paths` is empty. Throws a `QvFileError` with the path if a file can't be read, and
    /// `InvalidJSONPathError` if a file has no "samplesKey" field.
    std::shared_ptr<QvInstrumentDefinition> loadInstrumentDefinition(const std::vector<std::string>& paths) const;
    /// Loads an SFZ file, which can be a plain file or a part of a ".qvmeta" archive. Never returns null. Throws the
    /// same exceptions as `QvSFZFile::loadAndDecryptIfNeeded`.
    std::shared_ptr<QvSFZFile> loadSFZFile(const std::string& path) const;

    static QvContentDeliveryVolumes getContentDeliveryVolumes();
    static std::string getSystemVolumeBaseDirPath();
    static std::string getExtraVolumeBaseDirPath(const std::string& mountPath);
    /// These three functions throw `QvFileError` if the result isn't inside the "Download", "Content" or
    /// "Content/Thumbnails" folder. The names come from the web service. Without this check, a wrong name could make
    /// the player delete other folders of the user.
    static std::string getDownloadDirPath(const std::string& base, const std::string& first, const std::string& second);
    static std::string getContentDirPath(const std::string& base, const std::string& first, const std::string& second);
    static std::string getThumbnailFilePath(const std::string& name);
    /// These two functions return a path in the folder that contains `file`: "<folder>/<first>/<second>" or
    /// "<folder>/<name>". Backslashes in `first` and `second` are converted to slashes.
    static std::string getContentFilePath(const std::string& file, const std::string& first, const std::string& second);
    static std::string getContentFolderPath(const std::string& file, const std::string& name);

    // Functions for any path.

    /// Returns false if the file doesn't exist or can't be read.
    static bool fileExists(const std::string& path);
    /// Returns true if the path exists, even if it isn't a folder.
    static bool folderExists(const std::string& path);
    /// Also creates all missing parent folders. Throws `QvFileError` if the path is relative and its first folder
    /// doesn't exist.
    static void createDirectoryIfNotExists(const std::string& path);
    static void createDirectoryOfFileIfNotExists(const std::string& file);
    static void removeFileIfExists(const std::string& path);
    /// Also deletes links in the folder, but not the files that they lead to. If a stop is requested, keeps the
    /// remaining files.
    static void deleteFolderRecursive(const std::string& path, const std::stop_token& stop = {});
    static void deleteFolderIfEmpty(const std::string& path);
    /// Removes the last element from the path. The path doesn't have to exist. Throws `QvFileError` if it has only one
    /// element.
    static std::string getParentPath(const std::string& path);
    static std::string getFilename(const std::string& path);
    /// Returns the text after the last dot, or the whole path if it has no dot.
    static std::string getExtension(const std::string& path);
    /// Returns an octal number, such as "644".
    static std::string getFilePermissions(const std::string& path);
    /// Adds a dot and the extension, unless there is a dot in the last element of the path.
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
