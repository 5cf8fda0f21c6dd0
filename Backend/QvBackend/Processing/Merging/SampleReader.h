// Decodes a source sample with the engine's own reader and decoder, but apart from the engine: it takes none of its
// locks, and may go on while the engine restarts.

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

/// Looked up once for a whole pass, because the look-up takes the lock that the audio thread renders under. Valid
/// while the bridge lives. Any thread.
struct DecodingTables
{
    explicit DecodingTables(ExtendedEngine* engine);

    velmo_memory_functions memory;
    velmo_data_reader_functions reader;
    velmo_decoder decoder;
};

/// One thread at a time. Throws "Can't open " or "Can't decode " and the path.
class SampleReader
{
public:
    /// The tables outlive the reader.
    SampleReader(const DecodingTables& decodingTables, std::string samplePath);

    std::size_t getChannels() const { return tables.decoder.get_channels(decoder.get()); }
    std::size_t getLength() const { return tables.decoder.get_length(decoder.get()); }
    int getSampleRate() const { return static_cast<int>(tables.decoder.get_sample_rate(decoder.get())); }

    /// Fills the whole block with the next interleaved frames.
    void read(std::span<float> block);

private:
    /// Freeing an instance also closes it.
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
