#include "KeyTable.h"

#include "ArchivePath.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <set>

namespace securefilesystem
{
namespace
{

struct KeyTable
{
    std::mutex mutex;
    std::set<Bytes> keys;
    std::map<std::string, KeyHandle> byContainer;
};

KeyTable& table()
{
    // Never destroyed, because a host may end the process while streaming threads are still using the keys.
    static auto& instance = *new KeyTable;
    return instance;
}

/// Returns the same name for all spellings of this path.
std::string tableName(const std::string& containerPath)
{
    std::error_code ignored;
    return std::filesystem::absolute(normalizePath(containerPath), ignored).lexically_normal().string();
}

} // namespace

KeyHandle depositKey(ByteView publicKey)
{
    const std::scoped_lock lock(table().mutex);
    return &*table().keys.emplace(publicKey.begin(), publicKey.end()).first;
}

void rememberKey(const std::string& containerPath, std::string_view keyText)
{
    const auto key = crypto::keys::DecodeKey(keyText);
    if (!crypto::keys::IsPublicKey(key))
        return;

    const auto handle = depositKey(key);
    const auto name = tableName(containerPath);
    const std::scoped_lock lock(table().mutex);
    table().byContainer[name] = handle;
}

KeyHandle findRememberedKey(const std::string& containerPath)
{
    const auto name = tableName(containerPath);
    const std::scoped_lock lock(table().mutex);
    const auto found = table().byContainer.find(name);
    return found == table().byContainer.end() ? nullptr : found->second;
}

} // namespace securefilesystem
