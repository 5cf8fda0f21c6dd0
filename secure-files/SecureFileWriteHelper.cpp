#include "SecureFileWriteHelper.h"

#include "ContainerFormat.h"

#include <cryptopp/osrng.h>
#include <cryptopp/sha.h>

namespace securefilesystem::container
{
namespace
{

FileKey makeFileKey()
{
    FileKey key;
    CryptoPP::AutoSeededRandomPool().GenerateBlock(key.data(), key.size());
    return key;
}

} // namespace

struct SecureFileWriteHelper::State
{
    State(const FileKey& fileKey, ByteView privateKey)
        : sealedKey(crypto::keys::Seal(fileKey, privateKey)),
          header{containerMagic, containerVersion, static_cast<std::uint16_t>(sealedKey.size())},
          cipher(fileKey)
    {
    }

    Bytes sealedKey;
    Header header;
    ContentCipher cipher;
    CryptoPP::SHA256 hash;
    std::uint64_t contentLength = 0;
    std::array<std::uint8_t, 64 * 1024> encrypted;
};

SecureFileWriteHelper::SecureFileWriteHelper(std::ostream& output, ByteView privateKey)
    : sink(output), state(std::make_unique<State>(makeFileKey(), privateKey))
{
    sink.Write(&state->header, sizeof state->header);
    sink.Write(state->sealedKey.data(), state->sealedKey.size());
}

SecureFileWriteHelper::~SecureFileWriteHelper()
{
    try
    {
        if (state)
            Finish();
    }
    catch (const WriteError&)
    {
        // A destructor can't report errors. But the container has no trailer now, so nobody can open it by mistake.
    }
}

void SecureFileWriteHelper::Write(const void* bytes, std::size_t length)
{
    if (!state)
        throw WriteError("The container is finished, so nothing can be added.");

    for (ByteView rest(static_cast<const std::uint8_t*>(bytes), length); !rest.empty();)
    {
        const auto count = std::min(rest.size(), state->encrypted.size());
        state->hash.Update(rest.data(), count);
        state->cipher.ProcessData(state->encrypted.data(), rest.data(), count);
        sink.Write(state->encrypted.data(), count);
        state->contentLength += count;
        rest = rest.subspan(count);
    }
}

void SecureFileWriteHelper::Finish()
{
    if (const auto open = std::move(state))
    {
        Trailer trailer{{}, open->contentLength, 0};
        open->hash.Final(trailer.digest.data());
        trailer.checkValue = computeCheckValue(open->header, open->sealedKey, trailer);
        sink.Write(&trailer, sizeof trailer);
    }
    sink.Finish();
}

} // namespace securefilesystem::container
