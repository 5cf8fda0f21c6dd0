// Creates and uses the RSA keys of containers, which are encrypted files. To write a container, you need the private
// key (PKCS#8 DER). To read it, you need the public key (X.509 DER). All functions are thread-safe.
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

/// Converts Base64 to bytes. Skips line breaks and other characters that don't belong to Base64. Returns an empty key
/// if the text is empty.
Bytes DecodeKey(std::string_view text);

/// Converts bytes to Base64, in lines of 72 characters. There is no line feed at the end.
std::string EncodeKey(ByteView key);

/// Returns false if no keys of this size can be created. In this case, `privateKey` and `publicKey` don't change.
[[nodiscard]] bool MakeRSAKeyPairForContainer(Bytes& privateKey, Bytes& publicKey, unsigned bits);

/// Like MakeRSAKeyPairForContainer(), but the public exponent is as long as the modulus. The key that encrypts merged
/// microphone positions has this form.
[[nodiscard]] bool MakeRSAKeyPairWithLongExponent(Bytes& privateKey, Bytes& publicKey, unsigned bits);

bool IsPublicKey(ByteView key);

/// Encrypts the secret with the private key. Adds the same padding as a PKCS #1 signature. Throws `KeyError` if the key
/// is invalid or too short.
Bytes Seal(ByteView secret, ByteView privateKey);

/// Decrypts a secret that Seal() has encrypted. Throws `KeyError` if the public key doesn't belong to the private key
/// that was used.
Bytes Unseal(ByteView sealed, ByteView publicKey);

} // namespace securefilesystem::crypto::keys
