// Tests a decoder with a file in memory.

#pragma once

#include "support/Tones.h"
#include "velmo.h"

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

namespace test
{

class StreamInMemory
{
public:
    struct Bytes
    {
        std::string data;
        std::uint64_t position = 0;
        std::uint64_t delivered = 0;
        bool unreadable = false;
    };

    explicit StreamInMemory(void (*populate)(velmo_decoder*),
                            const velmo_memory_functions* memory = &velmo_system_memory_functions);
    ~StreamInMemory();
    StreamInMemory(const StreamInMemory&) = delete;
    StreamInMemory& operator=(const StreamInMemory&) = delete;

    velmo_result open(std::string data);
    velmo_result seek(std::uint32_t frame) { return table.seek(instance, frame); }
    /// Returns the samples that were decoded. Stores the result code in `lastResult`.
    std::vector<float> read(std::uint32_t frames);
    std::uint32_t position() const { return table.get_position(instance); }
    std::uint32_t length() const { return table.get_length(instance); }

    /// The bytes that were passed to the last `open`.
    Bytes& bytes() { return opened.back(); }

    velmo_decoder table;
    void* instance;
    velmo_result lastResult = velmo_success;

private:
    const velmo_memory_functions* memory;
    std::deque<Bytes> opened;
};

/// Returns the contents of a FLAC file with `bits` bits per sample.
std::string encodeFlac(const Audio& audio, int bits = 24, bool withSeekTable = true);

} // namespace test
