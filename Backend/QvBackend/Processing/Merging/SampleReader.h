// Decodes a source sample with the engine's own functions for reading and decoding. Doesn't lock the engine, and
// continues even if the engine restarts.

#pragma once

#include "velmo_tables.h"

#include <memory>
#include <span>
#include <string>

namespace Sampler
{
class ExtendedEngine;
}

namespace Sampler::MicMergeProcessing
{

/// The engine's functions for reading and decoding files. Thread-safe. `engine` must outlive this object.
///
/// Create only one of these objects for all samples. The constructor locks the engine, and the audio thread may have to
/// wait for it.
struct DecodingTables
{
    explicit DecodingTables(ExtendedEngine* engine);

    velmo_memory_functions memory;
    velmo_data_reader_functions reader;
    velmo_decoder decoder;
};

/// Not thread-safe. If the file can't be opened or decoded, the functions throw an exception that contains its path.
class SampleReader
{
public:
    /// `decodingTables` must outlive the reader.
    SampleReader(const DecodingTables& decodingTables, std::string samplePath);

    std::size_t getChannels() const { return tables.decoder.get_channels(decoder.get()); }
    std::size_t getLength() const { return tables.decoder.get_length(decoder.get()); }
    int getSampleRate() const { return static_cast<int>(tables.decoder.get_sample_rate(decoder.get())); }

    /// Fills the whole block with the next frames. The channels are interleaved. Throws an exception if there aren't
    /// enough frames.
    void read(std::span<float> block);

private:
    /// Destroys a reader or a decoder of the engine, which also closes the file.
    struct Free
    {
        void operator()(void* instance) const { freeInstance(instance, memory); }

        void (*freeInstance)(void*, const velmo_memory_functions*);
        const velmo_memory_functions* memory;
    };
    using Instance = std::unique_ptr<void, Free>;

    template <typename Table>
    Instance createInstance(const Table& table) const;

    const DecodingTables& tables;
    const std::string path;
    const Instance reader, decoder;
};

} // namespace Sampler::MicMergeProcessing
