// The public keys that this process knows, and which container each one opens. Any thread.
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

} // namespace securefilesystem
