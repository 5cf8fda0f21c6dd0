// Tells what a power cut would cost, without one, and how a rename fails that isn't possible.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace test
{

/// Watches the flushes of the whole process, and what it renames in the folder, from now on. One at a time.
class PowerCut
{
public:
    explicit PowerCut(const std::filesystem::path& folder);
    ~PowerCut();
    PowerCut(const PowerCut&) = delete;
    PowerCut& operator=(const PowerCut&) = delete;

    /// The new names of files that were renamed, alone or with a folder above them, before their content was flushed.
    /// They may be empty afterwards.
    std::vector<std::string> lostFiles() const;
};

/// Refuses to rename the folder that is there now, as an overlay does with those of its lower layer.
class LowerLayer
{
public:
    explicit LowerLayer(const std::filesystem::path& folder);
    ~LowerLayer();
    LowerLayer(const LowerLayer&) = delete;
    LowerLayer& operator=(const LowerLayer&) = delete;
};

} // namespace test
