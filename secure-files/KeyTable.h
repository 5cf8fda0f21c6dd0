// The public keys that this process knows, and the containers that they open. Thread-safe.
#pragma once

#include "Keys.h"

#include <string>
#include <string_view>

namespace securefilesystem
{

/// Points to a key in the table, and is valid until the process ends. Equal keys have equal handles. Null means that no
/// key was given.
using KeyHandle = const Bytes*;

KeyHandle depositKey(ByteView publicKey);

/// Remembers the Base64 key of a container. After that, the container can be opened without passing the key again. The
/// engine needs this, because it only knows the path of the container. Does nothing if the text isn't a public key.
void rememberKey(const std::string& containerPath, std::string_view keyText);

/// Returns the last key that rememberKey() has received for this container, or null.
KeyHandle findRememberedKey(const std::string& containerPath);

} // namespace securefilesystem
