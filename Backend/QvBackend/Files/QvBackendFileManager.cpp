// Locks the application data folder, and loads and saves documents. The functions for paths and folders are in
// QvBackendFileManager.paths.cpp.

#include "QvBackend/Files/QvBackendFileManager.h"

#include "Backend/Console/ConsoleFile.h"
#include "Backend/Console/Reporting.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Backend/Utilities/FileDescriptor.h"
#include "DriveWork.h"
#include "Drives.h"
#include "QvBackend/Files/QvApplicationFile.h"
#include "QvBackend/Files/QvLibraryFile.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "QvBackend/Files/QvUserContextFile.h"
#include "QvBackend/QvBackendConstants.h"

#include <cerrno>
#include <system_error>
#include <tuple>

#include <fcntl.h>

namespace Sampler
{
namespace
{

std::unique_ptr<FileDescriptor> openSyncFile(const std::string& path)
{
    // Create the file directly at this path. If it were created elsewhere and then renamed, two processes that start at
    // the same time could each lock their own file.
    if (auto created = std::make_unique<FileDescriptor>(path, O_RDWR | O_CREAT | O_EXCL); created->isOpen())
    {
        JSONData content;
        content.setValue("info", "This file is used to make sure different sampler processes are not modifying the "
                                 "sampler settings at the same time");
        // Ignore errors, because the text is only information for users. The lock doesn't need it.
        std::ignore = created->write(content.getData());
        return created;
    }

    auto existing = std::make_unique<FileDescriptor>(path, O_RDWR);
    if (!existing->isOpen())
        throw std::system_error(errno, std::generic_category(), path);
    return existing;
}

template <typename File>
std::shared_ptr<File> loadFile(const std::string& path)
{
    auto file = std::make_shared<File>();
    file->load(path);
    return file;
}

/// Called by the jobs of the `DiskWriter`. Reports the error to the user, and also throws it, so that code that waits
/// for the job notices the failure.
[[noreturn]] void failToSave(const std::string& path, const std::string& reason)
{
    report(ConsoleMessageSeverity::ERROR, "Save File", "The file could not be written.", path + ": " + reason);
    throw QvFileError("Cannot save file.", "The file \"" + path + "\" could not be written: " + reason);
}

/// Saves one of the player's own files, such as "Library.json". These files are saved after nearly every change, so a
/// full disk would cause a lot of messages. To avoid this, only reports an error if the previous attempt was
/// successful.
void saveFixedFile(const std::shared_ptr<JSONFile>& file, const std::string& path, std::atomic<bool>& lastSaveFailed)
{
    QvBackendFileManager::ensureApplicationDataDirectoryExists();
    DiskWriter::add(path,
                    [file, path, &lastSaveFailed]
                    {
                        const bool saved = file->save(path);
                        if (!lastSaveFailed.exchange(!saved) && !saved)
                            failToSave(path, file->getSaveError());
                    });
}

} // namespace

QvBackendFileManager& QvBackendFileManager::getInstance()
{
    const ReportHold hold;
    static QvBackendFileManager instance;
    return instance;
}

QvBackendFileManager::QvBackendFileManager()
{
    runGuarded("Process Synchronization", "Failed to create or lock synchornization file.",
               [this]
               {
                   createDirectoryOfFileIfNotExists(getSyncFilePath());
                   tryLock();
               });
}

QvBackendFileManager::~QvBackendFileManager() = default;

void QvBackendFileManager::updateReadonlyStatus()
{
    try
    {
        tryLock();
    }
    catch (const std::system_error&)
    {
        // Don't report the error again. It was already reported when the player was started.
    }
}

void QvBackendFileManager::tryLock()
{
    const auto path = getSyncFilePath();
    if (lockFile == nullptr)
        lockFile = openSyncFile(path);
    try
    {
        readonly = !lockFile->tryLock();
        lockFailed = false;
    }
    catch (const std::system_error& error)
    {
        throw std::system_error(error.code(), path);
    }
}

std::shared_ptr<QvLibraryFile> QvBackendFileManager::loadLibraryFile() const
{
    return loadFile<QvLibraryFile>(getLibraryFilePath());
}

std::shared_ptr<ConsoleFile> QvBackendFileManager::loadConsoleFile() const
{
    return loadFile<ConsoleFile>(getConsoleFilePath());
}

std::shared_ptr<QvApplicationFile> QvBackendFileManager::loadApplicationFile() const
{
    return loadFile<QvApplicationFile>(getApplicationFilePath());
}

std::shared_ptr<QvUserContextFile> QvBackendFileManager::loadUserContextFile() const
{
    return loadFile<QvUserContextFile>(getUserContextFilePath());
}

std::shared_ptr<QvSamplerFile> QvBackendFileManager::loadSamplerFile(const std::string& path) const
{
    return loadFile<QvSamplerFile>(path);
}

void QvBackendFileManager::saveLibraryFile(const std::shared_ptr<QvLibraryFile>& file)
{
    if (readonly)
        throw QvReadonlyFileError("Readonly Error", "The library file is readonly.");
    saveFixedFile(file, getLibraryFilePath(), librarySaveFailed);
}

void QvBackendFileManager::saveUserContextFile(const std::shared_ptr<QvUserContextFile>& file)
{
    if (readonly)
        throw QvReadonlyFileError("Readonly Error", "The user file is readonly.");
    saveFixedFile(file, getUserContextFilePath(), userContextSaveFailed);
}

void QvBackendFileManager::saveConsoleFile(const std::shared_ptr<ConsoleFile>& file)
{
    saveFixedFile(file, getConsoleFilePath(), consoleSaveFailed);
}

void QvBackendFileManager::saveApplicationFile(const std::shared_ptr<QvApplicationFile>& file)
{
    saveFixedFile(file, getApplicationFilePath(), applicationSaveFailed);
}

std::shared_future<void> QvBackendFileManager::saveSamplerFile(const std::shared_ptr<QvSamplerFile>& file,
                                                               const std::string& path) const
{
    const auto target = ensureProperExtension(path, QvBackendConstants::Files::DEFAULT_SAMPLER_FILE_EXTENSION);
    const auto save = [file, target](const std::stop_token& stop)
    {
        const ScopedAsyncTriggering asyncTriggering;
        std::ignore = file->save(target, stop);
    };
    return DiskWriter::addProject(target,
                                  [file, target, save]
                                  {
                                      const bool hasEnded = DriveWork({target}, save).finish();
                                      const auto reason = hasEnded ? file->getSaveError() : driveProblem;
                                      if (!reason.empty())
                                          failToSave(target, reason);
                                  });
}

} // namespace Sampler
