/*
 * Creates RSA key pairs, converts keys between DER and Base64, and uses them to seal and unseal
 * short secrets. Keys travel as DER bytes and are parsed and checked again for each use, so calls
 * share no key object. The padding is built and checked here and not by Crypto++, so pad() and
 * unpad() must agree on the same layout.
 */
#include "Keys.h"

#include "SecureFileErrors.h"

#include <cryptopp/argnames.h>
#include <cryptopp/base64.h>
#include <cryptopp/filters.h>
#include <cryptopp/osrng.h>
#include <cryptopp/rsa.h>

#include <algorithm>
#include <optional>

namespace securefilesystem::crypto::keys
{
namespace
{

// Keys come from the files of instruments. Without an upper limit, a huge key could keep a thread busy for minutes.
constexpr unsigned minKeyBits = 512;
constexpr unsigned maxKeyBits = 16384;
constexpr std::size_t minPaddingLength = 8;

template <typename Key>
std::optional<Key> parseKey(ByteView der)
{
    try
    {
        CryptoPP::ArraySource source(der.data(), der.size(), true);
        Key key;
        key.Load(source);
        const auto bits = key.GetModulus().BitCount();
        // The size comes first, so that the check of the key itself never runs on a huge modulus.
        // Level 0 needs no random numbers, which is why `NullRNG()` is enough.
        if (bits >= minKeyBits && bits <= maxKeyBits && key.Validate(CryptoPP::NullRNG(), 0))
            return key;
    }
    catch (const CryptoPP::Exception&)
    {
    }
    return std::nullopt;
}

Bytes toDer(const CryptoPP::CryptoMaterial& key)
{
    Bytes der;
    CryptoPP::VectorSink sink(der);
    key.Save(sink);
    return der;
}

Bytes toBlock(const CryptoPP::Integer& number, std::size_t length)
{
    // Encode() writes the highest byte first and fills the front with zeros. Without this fixed
    // length, a padded block would lose its leading 00, and unpad() would look at the wrong bytes.
    Bytes block(length);
    number.Encode(block.data(), block.size());
    return block;
}

enum class Exponent
{
    usual,
    asLongAsModulus
};

CryptoPP::Integer chooseExponent(CryptoPP::RandomNumberGenerator& random, Exponent kind, unsigned bits)
{
    if (kind == Exponent::usual)
        return 65537;

    // The exponent must be odd and smaller than the modulus, so make it one bit shorter.
    CryptoPP::Integer exponent(random, bits - 1);
    // For 2048 bits, the random number has at most 2047 bits. Setting bit 2046 makes it exactly
    // that long, and bit 0 makes it odd. The modulus has bit 2047 set, so it is larger.
    exponent.SetBit(bits - 2);
    exponent.SetBit(0);
    return exponent;
}

bool makeKeyPair(Bytes& privateKey, Bytes& publicKey, unsigned bits, Exponent kind)
{
    // Uses the limits of parseKey(), so no pair is created that the other functions would refuse
    // because of its size.
    if (bits < minKeyBits || bits > maxKeyBits)
        return false;
    try
    {
        CryptoPP::AutoSeededRandomPool random;
        CryptoPP::RSA::PrivateKey key;
        key.Initialize(random, bits, chooseExponent(random, kind, bits));
        auto publicDer = toDer(CryptoPP::RSA::PublicKey(key));
        // Both keys are encoded before either output changes, so an exception leaves the caller's
        // two keys as they were.
        privateKey = toDer(key);
        publicKey = std::move(publicDer);
        return true;
    }
    catch (const CryptoPP::Exception&)
    {
        return false;
    }
}

/// Returns the bytes 00 01 FF ... FF 00, followed by the secret.
Bytes pad(ByteView secret, std::size_t blockLength)
{
    // The 3 stands for the bytes 00, 01 and the closing 00. A 512-bit key has blocks of 64 bytes,
    // so the longest secret has 53 bytes.
    if (secret.size() + minPaddingLength + 3 > blockLength)
        throw KeyError("The key is too short.");

    Bytes block(blockLength - secret.size(), 0xFF);
    block[0] = 0x00;
    block[1] = 0x01;
    // Must happen before the secret is appended, while the last byte is still the end of the
    // padding.
    block.back() = 0x00;
    block.insert(block.end(), secret.begin(), secret.end());
    return block;
}

std::optional<Bytes> unpad(const Bytes& block)
{
    const auto padding = block.begin() + 2;
    // Stops at the first byte that isn't FF, so later 00 and FF bytes belong to the secret and are
    // kept. Reading the first two bytes is possible because a block is as long as the modulus,
    // which has at least 512 bits.
    const auto separator = std::find_if(padding, block.end(), [](auto byte) { return byte != 0xFF; });
    if (block[0] != 0x00 || block[1] != 0x01 || separator - padding < std::ptrdiff_t{minPaddingLength} ||
        separator == block.end() || *separator != 0x00)
        return std::nullopt;
    return Bytes(separator + 1, block.end());
}

} // namespace

Bytes DecodeKey(std::string_view text)
{
    Bytes key;
    CryptoPP::Base64Decoder decoder(new CryptoPP::VectorSink(key));
    decoder.PutMessageEnd(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
    return key;
}

std::string EncodeKey(ByteView key)
{
    std::string text;
    CryptoPP::Base64Encoder encoder(new CryptoPP::StringSink(text), true, 72);
    encoder.PutMessageEnd(key.data(), key.size());
    // The encoder also ends the last line with a line feed.
    if (text.ends_with('\n'))
        text.pop_back();
    return text;
}

bool MakeRSAKeyPairForContainer(Bytes& privateKey, Bytes& publicKey, unsigned bits)
{
    return makeKeyPair(privateKey, publicKey, bits, Exponent::usual);
}

bool MakeRSAKeyPairWithLongExponent(Bytes& privateKey, Bytes& publicKey, unsigned bits)
{
    return makeKeyPair(privateKey, publicKey, bits, Exponent::asLongAsModulus);
}

bool IsPublicKey(ByteView key)
{
    return parseKey<CryptoPP::RSA::PublicKey>(key).has_value();
}

Bytes Seal(ByteView secret, ByteView privateKey)
{
    const auto key = parseKey<CryptoPP::RSA::PrivateKey>(privateKey);
    if (!key)
        throw KeyError("To write a container, use a private RSA key.");

    const auto block = pad(secret, key->GetModulus().ByteCount());
    try
    {
        CryptoPP::AutoSeededRandomPool random;
        // The leading 00 keeps the number below the modulus. The random numbers only blind the
        // calculation and don't change the result. Crypto++ checks the result with the public
        // exponent and throws if the parts of the key don't fit together.
        return toBlock(key->CalculateInverse(random, CryptoPP::Integer(block.data(), block.size())), block.size());
    }
    catch (const CryptoPP::Exception&)
    {
        throw KeyError("The private key is damaged.");
    }
}

Bytes Unseal(ByteView sealed, ByteView publicKey)
{
    const auto key = parseKey<CryptoPP::RSA::PublicKey>(publicKey);
    if (!key)
        throw KeyError("There is no valid key for this container.");

    const CryptoPP::Integer number(sealed.data(), sealed.size());
    // Data that was sealed with a key of another length, or that isn't below this modulus, is
    // refused before any calculation.
    if (sealed.size() == key->GetModulus().ByteCount() && number < key->GetModulus())
        if (auto secret = unpad(toBlock(key->ApplyFunction(number), sealed.size())))
            return std::move(*secret);
    throw KeyError("The key does not open this container.");
}

} // namespace securefilesystem::crypto::keys
