// For tests: finds out which files would be lost in a power cut, and imitates a folder that can't be renamed.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace test
{

/// As long as this object exists, it watches which files the process flushes to the disk, and which files it renames in
/// the given folder. Only one PowerCut can exist at a time.
class PowerCut
{
public:
    explicit PowerCut(const std::filesystem::path& folder);
    ~PowerCut();
    PowerCut(const PowerCut&) = delete;
    PowerCut& operator=(const PowerCut&) = delete;

    /// Returns the new paths of all files that were renamed before their content was flushed to the disk. After a power
    /// cut, such files could be empty. If a folder was renamed, this includes the files in it.
    std::vector<std::string> lostFiles() const;
};

/// As long as this object exists, the given folder can't be renamed. This imitates an overlay file system, as in a
/// container, which refuses to rename the folders of its lower layer.
class LowerLayer
{
public:
    explicit LowerLayer(const std::filesystem::path& folder);
    ~LowerLayer();
    LowerLayer(const LowerLayer&) = delete;
    LowerLayer& operator=(const LowerLayer&) = delete;
};

} // namespace test
