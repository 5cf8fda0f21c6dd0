// The structures in an encrypted container. docs/containers.md describes the format byte by byte.
#pragma once

#include "ByteOrder.h"
#include "Keys.h"

#include <boost/endian/conversion.hpp>
#include <cryptopp/aes.h>
#include <cryptopp/crc.h>
#include <cryptopp/modes.h>

#include <array>

namespace securefilesystem::container
{

using FileKey = std::array<std::uint8_t, 32>;
using Digest = std::array<std::uint8_t, 32>;

inline constexpr std::array<char, 4> containerMagic{'Q', 'V', 'S', 'C'};
inline constexpr std::uint32_t containerVersion = 1;

/// Followed by the encrypted file key, and then by the content.
struct Header
{
    std::array<char, 4> magic;
    Big32 version;
    Big16 sealedKeyLength;
};

struct Trailer
{
    Digest digest;
    Big64 contentLength;
    Big32 checkValue;
};

static_assert(sizeof(Header) == 10 && sizeof(Trailer) == 44);

/// Returns a CRC-32 of the header, the file key and the trailer. It doesn't include the content, which has a digest of
/// its own.
inline std::uint32_t computeCheckValue(const Header& header, ByteView sealedKey, const Trailer& trailer)
{
    CryptoPP::CRC32 crc;
    crc.Update(reinterpret_cast<const std::uint8_t*>(&header), sizeof header);
    crc.Update(sealedKey.data(), sealedKey.size());
    crc.Update(reinterpret_cast<const std::uint8_t*>(&trailer), sizeof trailer - sizeof trailer.checkValue);

    alignas(std::uint32_t) std::uint8_t value[CryptoPP::CRC32::DIGESTSIZE];
    crc.Final(value);
    return boost::endian::load_little_u32(value);
}

/// Encrypts and decrypts the content. The counter can always start at zero, because each container has a different file
/// key.
struct ContentCipher : CryptoPP::CTR_Mode<CryptoPP::AES>::Encryption
{
    explicit ContentCipher(const FileKey& key)
    {
        const std::uint8_t firstCounter[CryptoPP::AES::BLOCKSIZE]{};
        SetKeyWithIV(key.data(), key.size(), firstCounter);
    }
};

} // namespace securefilesystem::container
