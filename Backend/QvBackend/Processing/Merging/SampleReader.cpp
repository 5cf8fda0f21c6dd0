/*
 * The engine's function tables are copied once, and the readers then call these copies directly. A
 * reader owns two engine instances: one accesses the file, and the other decodes what it gets
 * through the first. Later calls go through the decoder.
 */
#include "QvBackend/Processing/Merging/SampleReader.h"

#include "ExtendedEngine.h"

namespace Sampler::MicMergeProcessing
{

DecodingTables::DecodingTables(ExtendedEngine* engine)
{
    if (engine == nullptr)
        throw std::invalid_argument("Engine is null!");
    memory = *engine->getMemoryManager()->getMemoryFunctions();
    reader = *engine->getDataReaderProvider()->getFunctions();
    if (engine->getDecoderByName("FLAC", &decoder) != velmo_success)
        throw std::runtime_error("Could not get FLAC decoder!");
}

template <typename Table>
SampleReader::Instance SampleReader::createInstance(const Table& table) const
{
    return {table.create_instance(&tables.memory, table.user_data), Free{table.free_instance, &tables.memory}};
}

SampleReader::SampleReader(const DecodingTables& decodingTables, std::string samplePath)
    : tables(decodingTables),
      path(std::move(samplePath)),
      reader(createInstance(tables.reader)),
      decoder(createInstance(tables.decoder))
{
    // If a check in this body throws, the existing members release their instances. The decoder is
    // declared last, so it is destroyed first, while the reader that it uses still exists.
    if (!decoder)
        throw std::runtime_error("Unable to instantiate FLAC decoder!");
    if (!reader || !tables.reader.open(reader.get(), path.c_str()))
        throw std::runtime_error("Can't open " + path);
    if (tables.decoder.open(decoder.get(), &tables.reader, reader.get()) != velmo_success)
        throw std::runtime_error("Can't decode " + path);
}

void SampleReader::read(std::span<float> block)
{
    const auto wanted = static_cast<std::uint32_t>(block.size() / getChannels());
    // `frames` passes the wanted number to the decoder and returns the number read. A stereo block
    // of 4096 values asks for 2048 frames.
    auto frames = wanted;
    if (tables.decoder.read(decoder.get(), block.data(), &frames) != velmo_success || frames != wanted)
        throw std::runtime_error("Can't decode " + path);
}

} // namespace Sampler::MicMergeProcessing
