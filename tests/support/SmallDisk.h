// For tests: a small disk that can be filled up or made read-only.

#pragma once

#include <filesystem>

namespace test
{

/// As long as this object exists, a disk of 4 MB is mounted at the given folder. It is empty at first. If the test
/// isn't allowed to mount anything, isMounted() returns false.
class SmallDisk
{
public:
    explicit SmallDisk(const std::filesystem::path& folder);
    ~SmallDisk();
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;

    bool isMounted() const { return mounted; }

    /// Returns false if this fails, for example because a file is open for writing.
    [[nodiscard]] bool setReadOnly(bool isReadOnly) const;

private:
    const std::filesystem::path path;
    const bool mounted;
};

} // namespace test
