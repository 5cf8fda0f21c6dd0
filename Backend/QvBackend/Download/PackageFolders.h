// The folders where a package is downloaded and installed. A package contains the files of one microphone position. The
// downloader doesn't write, rename or delete anything outside of these folders.
//
// The "Content" folder may be a link to another disk, and so may the folder where the microphone position is installed.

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
    /// Returns the folders of the package. Returns `std::nullopt` if the download folder that is stored in the library
    /// doesn't end with "/Download/<instrument id>/<position id>". Doesn't access any disk, so links aren't followed
    /// yet.
    static std::optional<PackageFolders> find(const QvContentPackage& package);
    /// Like the function above, but for another download folder of the microphone position, such as an old one that
    /// still has to be deleted.
    static std::optional<PackageFolders> find(const QvContentPackage& package, const std::string& downloadFolder);

    // All functions below access disks, which may block the calling thread. So only call them on a separate thread,
    // with `QvDownloaderStage::workIn`.

    /// If `own` is a link, changes `content`, `incoming` and `old` to paths at the target of the link.
    void followLink();

    /// Returns an empty string if the disk is available, otherwise one sentence for the user. If the base folder
    /// doesn't exist, its disk counts as missing. Don't create the base folder again in this case, because it would be
    /// on the wrong disk.
    std::string describeMissingVolume() const;
    /// Call this after a failure. Like describeMissingVolume(), but also tries to write a file: a disk that was just
    /// unplugged rejects all access, although its folders are still visible for a moment. A full disk isn't reported.
    std::string describeLostVolume() const;

    /// Returns true if the download has to be copied, because it isn't on the disk where it will be installed.
    bool needCopy() const;

    /// Returns an empty string if a download of this size can be installed here. Otherwise returns the reason, as one
    /// sentence for the user. The download folder must exist.
    std::string describeInstallationObstacle(std::int64_t size) const;

    /// Returns true if at least one of the files is in the folder or below.
    static bool containsAnyFile(const std::vector<std::string>& files, const std::string& folder);

    /// The base folder on the chosen disk. It contains the "Download" and "Content" folders.
    std::string volume;
    std::string download;
    /// If the download was copied to another disk, the original gets this name until it is deleted.
    std::string copied;
    /// Contains the download folders of all microphone positions of the instrument.
    std::string instrumentDownloads;
    /// The folder where the microphone position is installed. The library stores this path. The folder may be a link.
    std::string own;
    /// The same path as `own`. But if `own` is a link, followLink() changes this to the link's target.
    std::string content;
    /// The new version is here until it replaces the installed folder.
    std::string incoming;
    /// The old version is here while it is being replaced.
    std::string old;
};

} // namespace Sampler
