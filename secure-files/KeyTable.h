// The public keys that this process knows, which container each one opens, and which have been renamed. Any thread.
#pragma once

#include "Keys.h"

#include <string>
#include <string_view>

namespace securefilesystem
{

/// A deposited key, valid until the process ends. Equal keys have equal handles; null is "no key given".
using KeyHandle = const Bytes*;

KeyHandle depositKey(ByteView publicKey);

/// Names the key (Base64) for readers that are given a path only, such as the engine's.
/// A text that is no public key changes nothing.
void rememberKey(const std::string& containerPath, std::string_view keyText);

/// What `rememberKey` was last told about this container, or null.
KeyHandle findRememberedKey(const std::string& containerPath);

/// Names the container that such readers are to get where there is none at `formerPath`.
void rememberRenaming(const std::string& formerPath, const std::string& containerPath);

/// The path itself unless `rememberRenaming` was told about it and there is nothing.
std::string findRenamed(const std::string& containerPath);

} // namespace securefilesystem
