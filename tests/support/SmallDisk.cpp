/*
 * Mounts a tmpfs in the constructor, and unmounts it in the destructor if mounting worked.
 */
#include "SmallDisk.h"

#include <sys/mount.h>

namespace test
{

SmallDisk::SmallDisk(const std::filesystem::path& folder)
    : path(folder), mounted(::mount("tmpfs", path.c_str(), "tmpfs", 0, "size=4m") == 0)
{
}

SmallDisk::~SmallDisk()
{
    // MNT_DETACH works even while files on the disk are still open.
    if (mounted)
        ::umount2(path.c_str(), MNT_DETACH);
}

bool SmallDisk::setReadOnly(bool isReadOnly) const
{
    return ::mount(nullptr, path.c_str(), nullptr, MS_REMOUNT | (isReadOnly ? MS_RDONLY : 0), nullptr) == 0;
}

} // namespace test
