#include "QvBackend/Download/MovingStage/Installation.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Download/MovingStage/FolderSwap.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include <filesystem>

namespace Sampler
{

bool Installation::run(const PackageFolders& folders, const std::stop_token& stop) const
{
    FolderSwap swap(folders, metadataOnly);
    if (!PackageFolders::containsAnyFile(otherFiles, folders.old))
        swap.restoreOldFolder();

    if (!isResumed || !swap.hasReplacedFolder())
        prepare(folders, stop);
    if (stop.stop_requested() || !replace(folders, stop))
        return false;

    // Flush the renamed folders only now, after the instrument is unlocked. This can take seconds on a busy disk, and a
    // player may be waiting to load the instrument.
    swap.flush();
    // The installation is complete now. If the old folder can't be deleted, just report it.
    if (!PackageFolders::containsAnyFile(otherFiles, folders.old))
        runGuarded("Error", "Problem with the content installation.",
                   [&] { QvBackendFileManager::deleteFolderRecursive(folders.old, stop); });
    return true;
}

void Installation::prepare(const PackageFolders& folders, const std::stop_token& stop) const
{
    requireReplaceableFolders(folders);
    FolderSwap(folders, metadataOnly).stageDownload(stop);
    if (!stop.stop_requested())
        requirePlayable(package, folders.incoming, metadataOnly ? folders.content : folders.incoming);
}

void Installation::requireReplaceableFolders(const PackageFolders& folders) const
{
    for (const auto& folder : {folders.content, folders.old, folders.incoming})
        if (PackageFolders::containsAnyFile(otherFiles, folder))
            throw std::runtime_error("Cannot replace " + folder + ", because it contains another mic position");
    if (metadataOnly && !std::filesystem::exists(folders.content))
        throw std::runtime_error("Cannot update the metadata in " + folders.content +
                                 ", because this folder is missing");
}

bool Installation::replace(const PackageFolders& folders, const std::stop_token& stop) const
{
    FolderSwap swap(folders, metadataOnly);
    // Lock the instrument as late as possible, because players that want to load it have to wait.
    const InstrumentWriteLock change({package.instrumentId});
    if (swap.willReplaceFolder() && !change.isAllowed())
        return false;

    try
    {
        return swap.replaceFolder(stop);
    }
    catch (const std::exception&)
    {
        runGuarded("Error", "Problem with the content installation.", [&] { swap.undo(); });
        throw;
    }
}

} // namespace Sampler
