// A disk that can be filled up, or refuse every change.

#pragma once

#include <filesystem>

namespace test
{

/// Stands before a folder until it ends, empty at first, with room for a few megabytes. Where no program may mount
/// anything it isn't mounted.
class SmallDisk
{
public:
    explicit SmallDisk(const std::filesystem::path& folder);
    ~SmallDisk();
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;

    bool isMounted() const { return mounted; }

    /// False while a file is open for writing.
    [[nodiscard]] bool setReadOnly(bool isReadOnly) const;

private:
    const std::filesystem::path path;
    const bool mounted;
};

} // namespace test
