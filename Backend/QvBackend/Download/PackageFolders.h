// The only folders that the downloader writes, renames or deletes for a package. "Content" may be a link to another
// disk, and so may the position's own folder.

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Sampler
{

class QvContentPackage;

struct PackageFolders
{
    /// None unless the position's stored download folder ends in "/Download/<instrument id>/<position id>". As they are
    /// written: no disk is read, and links aren't followed yet.
    static std::optional<PackageFolders> find(const QvContentPackage& package);
    /// The same for an earlier download folder of the position.
    static std::optional<PackageFolders> find(const QvContentPackage& package, const std::string& downloadFolder);

    // All others touch the disks. One that doesn't answer would hold the caller, so the downloader leaves that to
    // threads of their own (`QvDownloaderStage::workIn`).

    /// Finds the last three where the position's own folder leads.
    void followLink();

    /// One sentence when the disk has gone, or nothing. Accepting a download makes the base folder, and made anew it
    /// would lie on another disk.
    std::string describeMissingVolume() const;
    /// The same for after a failure: it also writes a file, because a disk whose cable was pulled refuses everything
    /// for some moments before its folders go. A full disk isn't meant.
    std::string describeLostVolume() const;

    /// Whether the download lies on another disk than the position's own folder.
    bool needCopy() const;

    /// Why a download of that size couldn't be installed, in one sentence, or nothing. Its folder has to be there.
    std::string describeHopelessness(std::int64_t size) const;

    /// Whether one of the files lies in the folder.
    static bool holdsAny(const std::vector<std::string>& files, const std::string& folder);

    /// The base folder.
    std::string volume;
    std::string download;
    /// What of the download is left after it was copied to another disk.
    std::string copied;
    /// Holds the download folders of all its positions.
    std::string instrumentDownloads;
    /// The position's own folder, as the library knows it.
    std::string own;
    /// The same, or where it leads if it is a link.
    std::string content;
    /// Where the download lies while it waits to become the position's own folder.
    std::string incoming;
    /// Where an earlier installation lies while it is being replaced.
    std::string old;
};

} // namespace Sampler
