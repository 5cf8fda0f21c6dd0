#include "QvBackend/Files/QvContentDeliveryVolume.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/ScopedHome.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

namespace Sampler
{

TEST(QvContentDeliveryVolume, ListsEachWritableLocalDiskOnce)
{
    const test::ScopedHome home;
    const test::TempDir media;
    for (const auto* folder : {"My Samples", "again", "image", "server", "remote", "memory", "covered", "on demand"})
        std::filesystem::create_directory(media / folder);
    test::writeFile(media / "file", "");

    std::stringstream mountInfo;
    const auto mount = [&](const char* device, const std::string& folder, const char* options, const char* type)
    { mountInfo << "2 1 " << device << " / " << folder << " " << options << " shared:1 - " << type << " source rw\n"; };
    mount("8:1", "/", "rw", "ext4");
    mount("0:1", "/proc", "rw", "proc");
    mount("8:1", std::filesystem::canonical(home.path()), "rw,relatime", "ext4");
    mount("8:2", media / "My\\040Samples", "rw", "fuseblk");
    mount("8:2", media / "again", "rw", "fuseblk");
    mount("8:3", media / "image", "ro,relatime", "iso9660");
    mount("0:2", media / "server", "rw", "nfs4");
    mount("0:3", media / "remote", "rw", "fuse.sshfs");
    mount("0:4", media / "memory", "rw", "tmpfs");
    mount("0:6", media / "on\\040demand", "rw", "autofs");
    mount("8:4", media / "file", "rw", "ext4");
    mount("8:5", media / "covered", "rw", "ext4");
    mount("0:5", media / "covered", "rw", "tmpfs");
    mountInfo << "not a mount -\n";

    const auto volumes = findContentDeliveryVolumes(mountInfo);
    ASSERT_EQ(volumes.size(), 2u);
    EXPECT_EQ(volumes[0]->contentFolder, QvBackendFileManager::getApplicationDataDirectoryPath());
    EXPECT_EQ(volumes[1]->name, "My Samples");
    EXPECT_EQ(volumes[1]->contentFolder, media / "My Samples/Brenmoor/VESK Player");
    EXPECT_GT(volumes[1]->availableCapacity, 0);
    EXPECT_GE(volumes[1]->totalCapacity, volumes[1]->availableCapacity);
}

TEST(QvContentDeliveryVolume, TheStartUpVolumeIsListedEvenIfTheMountTableLacksTheRootFolder)
{
    std::istringstream mountInfo("2 1 0:1 / /proc rw - proc proc rw\n");
    const auto volumes = findContentDeliveryVolumes(mountInfo);
    ASSERT_EQ(volumes.size(), 1u);
    EXPECT_EQ(volumes[0]->contentFolder, QvBackendFileManager::getSystemVolumeBaseDirPath());
}

TEST(QvContentDeliveryVolume, ThisMachineHasOneStartUpVolume)
{
    EXPECT_EQ(std::ranges::count(QvBackendFileManager::getContentDeliveryVolumes(),
                                 QvBackendFileManager::getSystemVolumeBaseDirPath(),
                                 &QvContentDeliveryVolume::contentFolder),
              1);
}

} // namespace Sampler
