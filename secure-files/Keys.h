// The RSA keys of containers. The private key (PKCS#8 DER) writes a container, the public one (X.509 DER) opens it.
// Any thread.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace securefilesystem
{
using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;
} // namespace securefilesystem

namespace securefilesystem::crypto::keys
{

/// Base64 to bytes. Line breaks and other foreign characters are skipped; an empty text gives an empty key.
Bytes DecodeKey(std::string_view text);

/// Bytes to Base64, in lines of 72 characters; the last line has no line feed.
std::string EncodeKey(ByteView key);

/// False, with both outputs untouched, when no pair of that size can be made.
[[nodiscard]] bool MakeRSAKeyPairForContainer(Bytes& privateKey, Bytes& publicKey, unsigned bits);

/// The same with a public exponent as long as the modulus: the form of the key that mic merging is set up with.
[[nodiscard]] bool MakeRSAKeyPairWithLongExponent(Bytes& privateKey, Bytes& publicKey, unsigned bits);

bool IsPublicKey(ByteView key);

/// Pads `secret` as PKCS #1 pads a signature and applies the private key. Throws KeyError.
Bytes Seal(ByteView secret, ByteView privateKey);

/// The secret that `Seal` was given. Throws KeyError unless `publicKey` belongs to the key that sealed it.
Bytes Unseal(ByteView sealed, ByteView publicKey);

} // namespace securefilesystem::crypto::keys
