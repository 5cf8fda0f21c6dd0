/*
 * Searches the installing instruments for one position that passes all checks, and stops at the
 * first. Conditions for the whole instrument come before isReady(), which looks at the folders of
 * a single position.
 */
#include "QvBackend/Download/ReadyUpdates.h"

#include "Drives.h"
#include "QvBackend/Download/PackageFolders.h"
#include "QvBackend/Download/QvContentPackage.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{
namespace
{

bool isReady(const QvContentPackage& package)
{
    using enum QvLibraryInstallationStatus;
    const auto status = package.micPosition->getInstallationStatus();
    // Relies on the order of the enum values: UNPACKED, IMPORTING and those between them pass. A
    // first installation doesn't count as an update.
    if (!package.micPosition->installed.get() || status < UNPACKED || status > IMPORTING)
        return false;
    auto folders = PackageFolders::find(package);
    if (!folders || !isDriveThereAtOnce(folders->own))
        return false;
    // Follow the link first, because the checks below concern the folder it leads to.
    folders->followLink();
    return folders->describeMissingVolume().empty() && !folders->needCopy();
}

} // namespace

bool isUpdateReady(const QvLibraryModel& library)
{
    if (library.isReadonly())
        return false;
    for (const auto& instrument : library.getAllInstallingInstruments())
        if (instrument->hasCompletedDownloading() && !InstrumentReadLock::existsInOtherPrograms(instrument->id.get()))
            for (const auto& position : instrument->micPositions.snapshot())
                if (isReady({instrument, position}))
                    return true;
    return false;
}

} // namespace Sampler
