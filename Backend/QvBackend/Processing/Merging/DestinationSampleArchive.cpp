#include "QvBackend/Processing/Merging/DestinationSampleArchive.h"

#include "ArchiveFile.h"
#include "SecureArchive.h"

namespace Sampler::MicMerging
{

using namespace securefilesystem;

DestinationSampleArchive::DestinationSampleArchive(const std::filesystem::path& path)
{
    constexpr unsigned keyBits = 2048;

    Bytes privateKey, publicKey;
    if (!crypto::keys::MakeRSAKeyPairForContainer(privateKey, publicKey, keyBits))
        throw std::runtime_error("The keys for the new samples could not be created.");
    keys.samplesKey = crypto::keys::EncodeKey(publicKey);
    file = std::make_unique<ArchiveFile>(path, privateKey);
}

DestinationSampleArchive::~DestinationSampleArchive() = default;

void DestinationSampleArchive::saveFile(const std::string& name, std::string_view bytes)
{
    file->AddFile(name, bytes);
}

ArchiveKeys DestinationSampleArchive::finish()
{
    file->Finish();
    return keys;
}

void writeQvarcIndexFile(const std::filesystem::path& sampleArchivePath, const ArchiveKeys& keys, ArchiveFile& metadata)
{
    const SecureArchive samples(sampleArchivePath, crypto::keys::DecodeKey(keys.samplesKey));
    metadata.AddFile("INDEX", archive::MakeIndexRecords(samples.GetArchiveIndex().second));
}

} // namespace Sampler::MicMerging
