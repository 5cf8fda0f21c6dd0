// The folders of a package. The downloader doesn't write, rename or delete anything outside of them. The base folder's
// "Content" folder may be a link to another disk, and so may the folder where the position is installed.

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
    /// Returns nothing unless the position's stored download folder ends with "/Download/<instrument id>/<position
    /// id>". Doesn't access any disk, so links aren't followed yet.
    static std::optional<PackageFolders> find(const QvContentPackage& package);
    /// Does the same with an earlier download folder of the position.
    static std::optional<PackageFolders> find(const QvContentPackage& package, const std::string& downloadFolder);

    // All functions below access disks, which may block the calling thread. So the downloader calls them on a separate
    // thread, with `QvDownloaderStage::workIn`.

    /// If `own` is a link, changes `content`, `incoming` and `old` to paths at the target of the link.
    void followLink();

    /// Returns an empty string if the disk is available, otherwise one sentence for the user. If the base folder is
    /// missing, so is its disk. Don't create the folder again in this case, because it would be on another disk.
    std::string describeMissingVolume() const;
    /// Call this after a failure. Like describeMissingVolume(), but also tries to write a file: a disk that was just
    /// unplugged rejects all access, although its folders are still visible for some moments. A full disk isn't
    /// reported.
    std::string describeLostVolume() const;

    /// Returns true if the download has to be copied, because it isn't on the disk where it will be installed.
    bool needCopy() const;

    /// Returns the reason if a download of this size can't be installed here, as one sentence for the user. Otherwise
    /// returns an empty string. The download folder must exist.
    std::string describeHopelessness(std::int64_t size) const;

    /// Returns true if at least one of the files is in the folder or below.
    static bool holdsAny(const std::vector<std::string>& files, const std::string& folder);

    /// The base folder. It contains the "Download" and "Content" folders.
    std::string volume;
    std::string download;
    /// If the download was copied to another disk, the original gets this name until it is deleted.
    std::string copied;
    /// Contains the download folders of all positions of the instrument.
    std::string instrumentDownloads;
    /// The folder where the position is installed, as it is stored in the library. May be a link.
    std::string own;
    /// The same folder, or the target if `own` is a link.
    std::string content;
    /// The new version is here until it replaces the installed folder.
    std::string incoming;
    /// The old version is here while it is being replaced.
    std::string old;
};

} // namespace Sampler
