// The only folders that the downloader writes, renames or deletes for a package. All lie on one volume.

#pragma once

#include <optional>
#include <string>

namespace Sampler
{

class QvContentPackage;

struct PackageFolders
{
    /// None unless the position's stored download folder ends in "/Download/<instrument id>/<position id>".
    static std::optional<PackageFolders> find(const QvContentPackage& package);

    std::string download;
    /// Holds the download folders of all its positions.
    std::string instrumentDownloads;
    /// The position's own folder.
    std::string content;
    /// Where an earlier installation lies while it is being replaced.
    std::string old;
};

} // namespace Sampler
